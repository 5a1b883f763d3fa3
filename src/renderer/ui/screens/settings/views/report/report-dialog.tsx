/*
 * Lets the operator write a report, send it to support and see that it went. The report store
 * drives everything: a null report means the dialog is closed, a report with `progress` is on its
 * way, and `isSent` swaps the form for the thanks. Typed text goes straight to the store through
 * `write` and comes back as the fields' values, so the components keep no copy of it.
 */
import { useId, useState } from 'react';
import { useStore } from 'zustand';
import {
  canSendDiagnosticsReport,
  isDiagnosticsReplyToUsable,
} from '../../../../../../shared/diagnostics/report-fields';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { TextArea } from '../../../../kit/controls/text-area';
import { Dialog, DialogTitle, useUnsavedWords } from '../../../../kit/dialogs/dialog';
import { useShellStore } from '../../../../window/shell-store';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import type { Report } from '../../state/report';
import { useSettings } from '../../state/settings';
import { Sending } from './sending';
import './report.css';

/** What went wrong, in the operator's words, to support with the recent logs. */
export function ReportDialog() {
  const { report: store } = useSettings();
  const report = useStore(store);
  // With no report this is false. While it is true the dialog cannot be dismissed, and the form
  // disables Cancel as well, so a sending is not closed halfway.
  const isSending = Boolean(report?.progress);
  return (
    <Dialog open={report !== null} onClose={store.close} dismissible={!isSending} className="qx-dialog qx-report">
      {report && (report.isSent ? <Sent /> : <Writing report={report} />)}
    </Dialog>
  );
}

function Sent() {
  const { report } = useSettings();
  return (
    <>
      <div className="qx-dialog-body">
        <Title />
        <p className="qx-note qx-tone-success" role="status">
          <Icon name="circle-check" />
          <Spell>Diagnostics sent. Thanks!</Spell>
        </p>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="primary" onClick={report.close}>
          <Spell>Done</Spell>
        </Button>
      </div>
    </>
  );
}

/**
 * Used by both the form and the thanks, so the dialog keeps its title when one replaces the other.
 */
const Title = () => (
  <DialogTitle>
    <Spell>Send Diagnostics</Spell>
  </DialogTitle>
);

const QUESTION = 'What happened, and what were you doing at the time?';

/**
 * Fields and buttons are locked for as long as `progress` is not null. Send needs more than that:
 * `canSendDiagnosticsReport` must also accept the report as it stands.
 */
function Writing({ report }: { readonly report: Report }) {
  const { report: store } = useSettings();
  const { message, addedFacts, progress } = report;
  const spell = useSpell();
  const isSending = progress !== null;
  // Either field counts as unsaved once it differs from the empty string, so a single space is
  // enough. The check is on the raw text, without trimming.
  useUnsavedWords(message !== '' || report.replyTo !== '');
  return (
    <>
      <div className="qx-dialog-body">
        <Title />
        <p>
          <Spell>Tell us what went wrong. Your message goes to support with the app's recent logs.</Spell>
        </p>
        <TextArea
          className="form-control"
          rows={6}
          aria-label={spell(QUESTION)}
          placeholder={spell(QUESTION)}
          disabled={isSending}
          value={message}
          onChange={(written) => store.write({ message: written })}
        />
        <ReplyTo report={report} />
        {addedFacts && <AddedFacts {...addedFacts} />}
      </div>
      <div className="qx-dialog-actions">
        {progress && <Sending progress={progress} />}
        <Button variant="ghost" disabled={isSending} onClick={store.close}>
          <Spell>Cancel</Spell>
        </Button>
        <Button
          variant="primary"
          disabled={isSending || !canSendDiagnosticsReport(report)}
          onClick={() => void store.send()}
        >
          <Icon name="paper-plane" />
          <span>
            <Spell>Send</Spell>
          </span>
        </Button>
      </div>
    </>
  );
}

const OTHER_EMAIL = 'Another email for our reply (optional)';

/**
 * The note about the account's address appears only if the shell knows a customer with an email;
 * the field for another one is there in both cases.
 */
function ReplyTo({ report: { replyTo, progress } }: { readonly report: Report }) {
  const { report: store } = useSettings();
  const email = useShellStore((state) => state.customer?.email);
  /** Nothing is called wrong while it is typed for the first time. */
  const [wasLeft, setWasLeft] = useState(false);
  // Ties the input to its error text. The error element is drawn even when empty, so the reference
  // always has a target and the alert region already exists when the words arrive.
  const errorId = useId();
  const spell = useSpell();
  // Both parts are needed: a half-typed "ann@" raises nothing until the field has lost focus once.
  // From then on the verdict follows each keystroke, since `wasLeft` is never set back.
  const isWrong = wasLeft && !isDiagnosticsReplyToUsable(replyTo);
  return (
    <>
      {email && (
        <p className="qx-dialog-note">
          <Spell>We'll reply to</Spell> {email}. <Spell>If you'd rather we used another email, add it below.</Spell>
        </p>
      )}
      <input
        className="form-control"
        type="email"
        autoComplete="email"
        aria-label={spell(OTHER_EMAIL)}
        placeholder={spell(OTHER_EMAIL)}
        aria-invalid={isWrong}
        aria-describedby={errorId}
        disabled={progress !== null}
        value={replyTo}
        onChange={({ currentTarget }) => store.write({ replyTo: currentTarget.value })}
        onBlur={() => setWasLeft(true)}
      />
      <div className="qx-field-error" role="alert" id={errorId}>
        {isWrong && <Spell>That doesn't look like an email address.</Spell>}
      </div>
    </>
  );
}

/** Sent as they are, so they are shown as they are. */
function AddedFacts({ title, facts }: NonNullable<Report['addedFacts']>) {
  // Only the fixed caption goes through `Spell`; title, labels and values are drawn untouched. The
  // label is the React key, so two facts in one report should not share a label.
  return (
    <section>
      <h3 className="qx-caption">{title}</h3>
      <p className="qx-dialog-note">
        <Spell>Sent with your message</Spell>
      </p>
      <dl className="qx-dialog-facts">
        {facts.map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
