/*
 * Shows the app version and device id, opens the logs folder, and starts a mail to support with
 * those facts filled in. Opening the dialog starts two independent reads whose answers land in one
 * state object, from which both the list on screen and the mail are made. The two outside actions
 * run through one helper that turns every refusal into the error line.
 */
import { useEffect, useState } from 'react';
import { LOGIN_HELP_COPY } from '../../../../../shared/customer-copy/account';
import { reasonOf } from '../../../../../shared/log';
import type { Result } from '../../../../../shared/values/result';
import { Button } from '../../../kit/controls/button';
import { Icon } from '../../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../../kit/dialogs/dialog';
import { useShellApi } from '../../../window/shell-api';
import { Spell, useSpell } from '../../../window/spelling/spelling';

/**
 * Stands for a fact not yet read as well as for one that could not be read; only the log tells
 * them apart.
 */
const UNKNOWN = 'Unknown';

/** For who can't sign in, and so can't send a report: what support asks for, and the ways to reach it. */
export function LoginSupportPanel({
  open,
  onClose,
  supportEmail,
  reference,
}: {
  readonly open: boolean;
  readonly onClose: () => void;
  /**
   * When empty, the mail button is left out and the text speaks of a support address in general.
   */
  readonly supportEmail: string;
  /**
   * Gets its own line in the mail; without one that line is left out.
   */
  readonly reference: string | null;
}) {
  const { settings, device, diagnostics, auth } = useShellApi();
  const spell = useSpell();
  // Blank until read. Closing doesn't clear them, so a reopened dialog shows the earlier values
  // until new ones arrive.
  const [facts, setFacts] = useState({ version: '', deviceId: '' });
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    if (!open) return;
    // Belongs to this one opening: an answer that comes after closing finds it false and changes
    // nothing.
    let wanted = true;
    // Each fact is read and can fail alone: a missing device id doesn't hold back the version. The
    // updater merges into the latest facts, since the two answers may come in either order. A
    // failure is logged and leaves the fact as it was.
    const take = (name: keyof typeof facts, words: string, read: () => Promise<string>) =>
      read().then(
        (value) => wanted && setFacts((known) => ({ ...known, [name]: value })),
        (failure) =>
          diagnostics.log({ level: 'warn', tag: 'login-support', msg: `${words} unavailable: ${reasonOf(failure)}` }),
      );
    void take('version', 'app version', settings.getAppVersion);
    void take('deviceId', 'device id', device.getId);
    return () => {
      wanted = false;
      // Otherwise the next opening would begin with the last one's error.
      setError(null);
    };
  }, [open, settings, device, diagnostics]);

  async function attempt(action: () => Promise<Result>, refusal: string) {
    setError(null);
    // A rejected promise becomes an unsuccessful result, so both kinds of failure take the same
    // way to the error line.
    const answer = await action().catch((failure): Result => ({ success: false, error: reasonOf(failure) }));
    // The action's own reason comes first; the general refusal is used when that reason is empty.
    if (!answer.success) setError(answer.error || refusal);
  }

  const { version, deviceId } = facts;
  // Built at the click, so it carries what is known by then. With device "ab-1" and no version
  // yet, the subject is "ab-1" and the body begins "App version: Unknown".
  const mail = () =>
    mailtoFor(supportEmail, deviceId.trim() || UNKNOWN, [
      `${spell('App version')}: ${version || UNKNOWN}`,
      `${spell('Device ID')}: ${deviceId || UNKNOWN}`,
      ...(reference ? [`${spell('Reference')}: ${reference}`] : []),
      '',
      spell('Please describe what happens when you try to sign in.'),
      '',
      spell(
        'Before sending, please attach the newest log file from the diagnostics logs folder — the "Open diagnostics logs" button in the app opens it for you.',
      ),
    ]);

  return (
    <Dialog open={open} onClose={onClose}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>{LOGIN_HELP_COPY.title}</Spell>
        </DialogTitle>
        <p id="loginHelpBlurb">
          <Spell>Send us your diagnostics log and we’ll help sort it out. Our support team is at</Spell>{' '}
          <span id="loginHelpSupportEmail">{supportEmail || spell('our support address')}</span>.
        </p>
        <dl className="qx-dialog-facts">
          <dt>{spell('App version')}</dt>
          <dd id="loginHelpVersion">{version ? `v${version}` : UNKNOWN}</dd>
          <dt>{spell('Device ID')}</dt>
          <dd id="loginHelpDeviceId">
            <code>{deviceId || UNKNOWN}</code>
          </dd>
        </dl>
        {error && (
          <p className="qx-dialog-error" id="loginHelpError" role="alert">
            {error}
          </p>
        )}
      </div>
      <div className="qx-dialog-actions">
        <Button
          variant="primary"
          id="loginHelpLogsBtn"
          onClick={() => attempt(diagnostics.openLogsFolder, 'The logs folder could not be opened.')}
        >
          <Icon name="folder-open" />
          <span>{spell('Open diagnostics logs')}</span>
        </Button>
        {supportEmail && (
          <Button
            variant="ghost"
            id="loginHelpEmailBtn"
            onClick={() => attempt(() => auth.openBrowser(mail()), 'The mail app could not be opened.')}
          >
            <Icon name="envelope" />
            <span>{spell('Email support')}</span>
          </Button>
        )}
        <Button variant="ghost" id="loginHelpCloseBtn" onClick={onClose}>
          {spell('Close')}
        </Button>
      </div>
    </Dialog>
  );
}

/** The device in the subject tells support whose mail it is before they open it. */
const mailtoFor = (address: string, subject: string, body: readonly string[]): string =>
  `mailto:${address}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body.join('\n'))}`;
