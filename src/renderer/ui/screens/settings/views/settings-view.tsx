/*
 * Puts the navigation and the chosen settings page side by side, and hosts the confirm and report
 * dialogs above whichever page is open. The current section is local state: an entry in the
 * navigation reports its name, and the name picks the component from `PAGES`. Form, question and
 * report come from the settings context, so pages can use them without props.
 */
import { type ComponentType, useEffect, useId, useState } from 'react';
import { useStore } from 'zustand';
import { Icon } from '../../../kit/controls/icon';
import { ConfirmDialog } from '../../../kit/dialogs/confirm-dialog';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { ACCOUNT, otherSections, PLAYER_SECTIONS, type Section, type SectionName } from '../facts/sections';
import { useSettings } from '../state/settings';
import { AccountPage } from './pages/account-page';
import { PrivacyPage, TermsPage } from './pages/document-pages';
import { HelpPage } from './pages/help-page';
import { LicencePage } from './pages/licence-page';
import { PlaybackLogPage } from './pages/playback-log-page';
import { AudioSetupPage, DisplaysPage, KeyboardPage, LevelsPage, SongsPage } from './pages/player-pages';
import { StoragePage } from './pages/storage-page';
import { ReportDialog } from './report/report-dialog';
import './settings.css';

/**
 * Keyed by every `SectionName`, so a new section does not compile until it has a page here.
 */
const PAGES: Readonly<Record<SectionName, ComponentType>> = {
  account: AccountPage,
  'audio-setup': AudioSetupPage,
  levels: LevelsPage,
  songs: SongsPage,
  keyboard: KeyboardPage,
  displays: DisplaysPage,
  ccli: LicencePage,
  playback: PlaybackLogPage,
  storage: StoragePage,
  help: HelpPage,
  privacy: PrivacyPage,
  terms: TermsPage,
};

/** The pages at the left, one of them beside it. */
export function SettingsView({ opensAt = 'account' }: { readonly opensAt?: SectionName }) {
  const { form, question } = useSettings();
  // `opensAt` counts only for the first render; a later change of the prop does not move an open
  // view.
  const [section, show] = useState<SectionName>(opensAt);
  const prompt = useStore(question.state);
  // Each section has its own component type, so switching unmounts the old page together with its
  // local state and effects.
  const Page = PAGES[section];
  // `void` keeps the result of `load` from being returned, since React would take a returned value
  // for a cleanup.
  useEffect(() => void form.load(), [form]);
  // Whoever leaves while a question stands has said no.
  useEffect(() => () => question.answer(false), [question]);
  return (
    <div className="content-view qx-settings" id="settingsView">
      <Navigation current={section} onShow={show} />
      <Page />
      <ConfirmDialog prompt={prompt} onAnswer={question.answer} />
      <ReportDialog />
    </div>
  );
}

interface NavigationProps {
  readonly current: SectionName;
  readonly onShow: (section: SectionName) => void;
}

/**
 * The account entry and the player group are fixed, while the sections after them depend on the
 * brand's gates. Spreading the props hands `current` and `onShow` on to each entry unchanged.
 */
function Navigation(props: NavigationProps) {
  const { gates } = useSettings().brand;
  const spell = useSpell();
  const playerId = useId();
  return (
    <nav className="qx-settings-nav qx-scroll" aria-label={spell('Settings')}>
      <h1 className="qx-title">{spell('Settings')}</h1>
      <Entry section={ACCOUNT} {...props} />
      <div className="qx-nav-group" role="group" aria-labelledby={playerId}>
        <div className="panel-button" id={playerId}>
          <Icon name="play" />
          <span>
            <Spell>Player</Spell>
          </span>
        </div>
        {PLAYER_SECTIONS.map((section) => (
          <Entry key={section.name} section={section} {...props} />
        ))}
      </div>
      {otherSections(gates).map((section) => (
        <Entry key={section.name} section={section} {...props} />
      ))}
    </nav>
  );
}

/**
 * An undefined `aria-current` leaves the attribute out altogether, and `trimEnd` drops the space
 * that an empty class would leave behind.
 */
function Entry({ section: { name, label, icon }, current, onShow }: NavigationProps & { readonly section: Section }) {
  const isCurrent = name === current;
  return (
    <button
      type="button"
      className={`panel-button ${isCurrent ? 'active' : ''}`.trimEnd()}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => onShow(name)}
    >
      {icon && <Icon name={icon} />}
      <span>
        <Spell>{label}</Spell>
      </span>
    </button>
  );
}
