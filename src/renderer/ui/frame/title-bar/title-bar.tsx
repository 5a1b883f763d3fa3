/*
 * Lays out the bar at the top of the window: the way back, the sections, the status marks and the
 * window's buttons. The current section is not held here. Nav reads the view from the shell store
 * and asks the store to change it, and the mark moves when the store answers with a new view.
 */
import type { Section, SectionName } from '../../../../shared/tenant/sections';
import { Icon } from '../../kit/controls/icon';
import { IconButton } from '../../kit/controls/icon-button';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { DownloadsQueue } from './downloads/downloads-queue';
import { NetworkIndicator } from './network-indicator';
import { ProfileMenu } from './profile-menu';
import { WindowControls } from './window-controls';

/**
 * Keyed by SectionName, so a name added to that type does not compile until it has an icon here.
 */
const ICONS: Readonly<Record<SectionName, string>> = {
  library: 'book-open',
  store: 'store',
  downloads: 'download',
  playlists: 'list',
};

/** The window has no frame of the system's: this bar moves it, closes it and leads through the application. */
export function TitleBar({
  sections,
  variant = 'default',
}: {
  /**
   * Drawn in the order given, and used only by the default variant. The back button and the
   * window's buttons stand in both variants.
   */
  readonly sections: readonly Section[];
  /** Signing in leaves its middle empty. */
  readonly variant?: 'default' | 'login';
}) {
  const { navBack } = useShellActions();
  return (
    <header className="qx-title-bar" id="customTitleBar">
      <IconButton icon="chevron-left" label="Back" className="nav-back-btn qx-window-back" onClick={navBack} />
      <span className="title-bar-left-spacer" />
      <div id="titleBarContent">
        {variant === 'default' && (
          <>
            <Nav sections={sections} />
            <div className="qx-title-bar-end">
              <NetworkIndicator />
              <DownloadsQueue />
              <ProfileMenu />
            </div>
          </>
        )}
      </div>
      <WindowControls />
    </header>
  );
}

function Nav({ sections }: { readonly sections: readonly Section[] }) {
  // A view that is not among the sections, such as the settings opened from the profile menu,
  // leaves no button marked as current.
  const view = useShellStore((state) => state.view);
  const { navigateTo } = useShellActions();
  const spell = useSpell();
  return (
    <nav className="qx-nav" id="defaultTitleBarContent" aria-label={spell('Sections')}>
      {sections.map(({ name, label }) => (
        <button
          key={name}
          type="button"
          data-nav-section={name}
          className={`panel-button ${name === view ? 'active' : ''}`.trimEnd()}
          aria-current={name === view ? 'page' : undefined}
          onClick={() => navigateTo(name)}
        >
          <Icon name={ICONS[name]} />
          <span className="nav-label">
            <Spell>{label}</Spell>
          </span>
        </button>
      ))}
    </nav>
  );
}
