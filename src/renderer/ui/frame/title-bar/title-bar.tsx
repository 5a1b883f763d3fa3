import type { ReactNode } from 'react';
import type { Section, SectionName } from '../../../../shared/tenant/sections';
import { Button } from '../../kit/controls/button';
import { Icon } from '../../kit/controls/icon';
import { useShellActions, useShellStore } from '../../shell/shell-store';
import { Spell, useSpell } from '../../shell/spelling/spelling';
import { NetworkIndicator } from './network-indicator';
import { ProfileMenu } from './profile-menu';
import { WindowControls } from './window-controls';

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
  downloads,
}: {
  readonly sections: readonly Section[];
  /** Signing in leaves its middle empty. */
  readonly variant?: 'default' | 'login';
  readonly downloads?: ReactNode;
}) {
  const { navBack } = useShellActions();
  const spell = useSpell();
  return (
    <header className="qx-title-bar" id="customTitleBar">
      <Button
        variant="icon"
        className="nav-back-btn qx-window-back"
        title={spell('Back')}
        aria-label={spell('Back')}
        onClick={navBack}
      >
        <Icon name="chevron-left" />
      </Button>
      <span className="title-bar-left-spacer" />
      <div id="titleBarContent">
        {variant === 'default' && (
          <>
            <Nav sections={sections} />
            <div className="qx-title-bar-end">
              <NetworkIndicator />
              {downloads}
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
