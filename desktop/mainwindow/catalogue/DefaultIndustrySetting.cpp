/*
 * Lets the user pick an industry and a classification to be kept in the settings as defaults. The
 * entries come from the constructor's argument or from a request to the service, and both ways end
 * in Offer, which fills the lists, selects the saved pair and shows them. A change made by the
 * user goes through Save.
 */
#include "desktop/mainwindow/catalogue/DefaultIndustrySetting.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "ui/ComboBox.h"

namespace Quillmere {

namespace {

Element* Labelled(const QString& label, ComboBox* list)
{
    list->Set({.Width = 156, .Name = label});
    return new HStack(8, {SettingsPanel::Label(label), list});
}

}

DefaultIndustrySetting::DefaultIndustrySetting(MainWindowState& state, const List<Category>& entries)
    : VStack(12),
      m_state(state),
      m_status(Add(SettingsPanel::Label({}))),
      m_retry(Add(SettingsPanel::MakeButton("重试加载分类", [this] { Spawn(this, Load()); }))),
      m_lists(Add(new VStack(
          12, {Labelled("默认行业", m_choice.Industries()), Labelled("默认分类", m_choice.Classifications())})))
{
    m_retry->Set({.H = Align::Left, .Visible = false});
    m_retry->SetSuccessor(m_choice.Industries());
    m_choice.Changed += [this] { Save(); };
    if (entries.IsEmpty())
        Spawn(this, Load());
    else
        Offer(entries);
}

Task<> DefaultIndustrySetting::Load()
{
    m_status->SetText("正在加载分类目录…");
    m_status->Show(true);
    // The button is just disabled here, so that a second click can't start another load beside
    // this one. Offer hides it after a success, and the handler below enables it again after a
    // failure.
    m_retry->Enable(false);
    m_lists->Show(false);
    try {
        Offer((co_await OnWorker(this, &LibraryClient::Categories, m_state.AccountClient)).Industries);
    } catch (const std::exception&) {
        m_status->SetText("暂时无法加载分类目录，已保存的默认分类会保留。");
        m_retry->Show(true);
        m_retry->Enable(true);
    }
}

void DefaultIndustrySetting::Offer(const List<Category>& entries)
{
    m_choice.SetEntries(entries);
    ShowSaved();
    m_status->Show(false);
    m_retry->Show(false);
    m_lists->Show(true);
}

void DefaultIndustrySetting::Save()
{
    SettingsAction(m_state, [this] {
        try {
            m_state.ChangeSettings([this](AppSettings& settings) {
                settings.DefaultIndustryId = m_choice.IndustryId();
                settings.DefaultClassificationId = m_choice.ClassificationId();
            });
        } catch (...) {
            // The lists already show the new choice when storing fails, so they return to the
            // saved pair before the exception goes on.
            ShowSaved();
            throw;
        }
    });
}

void DefaultIndustrySetting::ShowSaved()
{
    // Choosing by program doesn't raise Changed, so this never leads back into Save. A saved id
    // that the entries lack appears as the item for all, while the setting itself stays untouched.
    m_choice.Choose(m_state.Settings.DefaultIndustryId, m_state.Settings.DefaultClassificationId);
}

}
