/*
 * Gathers the version, the ways to reach support and the diagnostic logs. The version is asked for
 * on mounting and arrives through the support store; links open through that same store, by way of
 * LinkButton. Sending diagnostics only opens the report store here, and what follows is that
 * store's affair.
 */
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { useSettings } from '../../state/settings';
import { LinkButton } from '../page/link-button';
import { Page, SettingsGroup } from '../page/page';
import './help.css';

export function HelpPage() {
  const { support, report, brand } = useSettings();
  // The brand decides whether the acknowledgement is drawn at all.
  const { links, creditsPitchLibrary } = brand;
  // The store's whole state is the version, so no selector is needed. Null shows as Unknown, and
  // 1.2.0 as v1.2.0.
  const version = useStore(support);
  // The void drops the promise: an effect may return nothing but a clean-up function.
  useEffect(() => void support.readVersion(), [support]);
  // An empty support address stays empty and isn't made into a bare mailto:, so its button is
  // disabled. isName keeps the address out of Spell. A missing user guide takes its whole row
  // away, while the website's row stays with a disabled button.
  return (
    <Page id="help" title="Help & Support">
      <SettingsGroup>
        <dl className="qx-help-facts">
          <Fact label="App Version">{version === null ? <Spell>Unknown</Spell> : `v${version}`}</Fact>
          <Fact label="Support">
            <LinkButton
              variant="text"
              size="sm"
              className="qx-edge-start"
              icon="envelope"
              link={links.supportEmail && `mailto:${links.supportEmail}`}
              isName
            >
              {links.supportEmail}
            </LinkButton>
          </Fact>
          <Fact label="Website">
            <LinkButton
              variant="text"
              size="sm"
              className="qx-edge-start"
              icon="arrow-up-right-from-square"
              link={links.website}
            >
              Visit website
            </LinkButton>
          </Fact>
          {links.userGuide && (
            <Fact label="User Guide">
              <LinkButton variant="text" size="sm" className="qx-edge-start" icon="book" link={links.userGuide}>
                User Guide
              </LinkButton>
            </Fact>
          )}
        </dl>
      </SettingsGroup>
      {creditsPitchLibrary && (
        <SettingsGroup title="Acknowledgements">
          <p className="qx-detail">
            <Spell>Key & Tempo control uses</Spell> <strong>Rubber Band Library</strong>{' '}
            <Spell>for audio pitch-shifting.</Spell> Copyright 2007–2023 Particular Programs Ltd.
          </p>
        </SettingsGroup>
      )}
      <SettingsGroup
        title="Diagnostic Logs"
        note="Recent app logs help us debug issues. Send them to support with a description of the issue, or open the folder to attach them manually. Logs include product and file IDs and error details, but never passwords, tokens, or your media content."
      >
        <div className="qx-actions">
          <Button variant="primary" onClick={() => report.open()}>
            <Icon name="paper-plane" />
            <span>
              <Spell>Send Diagnostics</Spell>
            </span>
          </Button>
          <Button variant="ghost" onClick={() => void support.openLogsFolder()}>
            <Icon name="folder-open" />
            <span>
              <Spell>Show Logs</Spell>
            </span>
          </Button>
        </div>
      </SettingsGroup>
    </Page>
  );
}

/**
 * Spells the label alone; the children may be a version or a control, so the caller sees to their
 * words. The div keeps each term and its answer together, as a dl allows.
 */
function Fact({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div>
      <dt>
        <Spell>{label}</Spell>
      </dt>
      <dd>{children}</dd>
    </div>
  );
}
