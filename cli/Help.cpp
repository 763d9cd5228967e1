#include "cli/Help.h"

namespace Quillmere {

const char HelpText[] = R"(Tarvane命令行

用法  tarvane-cli <命令> [选项]

search [关键词] [--industry ID] [--category ID] [--status 状态] [--sort 排序] [--page N] [--page-size N]
show <资料 UUID>
categories
standards updates [关键词] [--status 状态] [--days N] [--page N] [--page-size N]

auth login <邮箱> [--password-stdin]
auth whoami
auth logout

download <资料 UUID> [--version 版本UUID] --quote
download <资料 UUID> [--version 版本UUID] --out <文件> [--allow-coupon]

wallet balance
wallet ledger [--before 账本ID]
wallet rewards
wallet packages
wallet buy <套餐ID> --request-id UUID --expect-amount-fen N --yes [--qr-out 文件]

membership plans
membership buy <方案ID> --pay alipay --request-id UUID --expect-days N --expect-amount-fen N --yes [--qr-out 文件]
membership buy <方案ID> --pay coupon --request-id UUID --expect-days N --expect-coupon-price N --yes

orders list [--before 订单ID]
orders status <订单ID> [--refresh] [--qr-out 文件]
orders refund <订单ID> --request-id UUID --reason <原因> --yes

每条命令默认向标准输出写入 JSON。错误 JSON 输出到标准错误。
--json 可显式指定 JSON。--non-interactive 禁止密码提示。
登录密码默认在终端隐藏输入。--password-stdin 从重定向的输入读取一行密码。
下载默认使用主版本。--quote 只查询费用；--allow-coupon 授权最多扣 1 券。
支付和退款需要显式确认、填写预期价格（购买）并提供请求 UUID。重试时使用相同 UUID。
支付宝订单使用 --qr-out 保存二维码，由用户扫码付款，再查询原订单。
--help 显示帮助。--version 显示版本。

退出码  0 成功 · 2 参数错误 · 3 登录问题 · 4 请求被拒绝 · 5 服务问题 · 6 本地文件问题 · 130 取消)";

}
