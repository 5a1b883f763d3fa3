/*
 * Puts a yes-or-no question into a dialog and reports the answer through `onAnswer`. The
 * confirming button answers true; the other button and the dialog's own closing both answer false.
 * It doesn't close itself: the dialog stays until the caller sets `prompt` to null, after either
 * answer.
 */
import { Spell } from '../../window/spelling/spelling';
import type { ConfirmPrompt } from '../../window/tools/question';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { Sentence } from '../faces/words';
import { Dialog, DialogTitle } from './dialog';

export function ConfirmDialog({
  prompt,
  onAnswer,
}: {
  readonly prompt: ConfirmPrompt | null;
  readonly onAnswer: (yes: boolean) => void;
}) {
  if (!prompt) return null;
  // Only a missing `cancelText` becomes `Cancel`. Without `details` the list is left out. A line
  // that occurs twice in it is shown once, as the lines serve as React's keys, and they appear as
  // they are, without respelling.
  const { title, message, confirmText, cancelText = 'Cancel', destructive, note, warning, details = [] } = prompt;
  return (
    <Dialog open harmless onClose={() => onAnswer(false)}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Sentence of={title} />
        </DialogTitle>
        <p className="qx-dialog-lines">
          <Sentence of={message} />
        </p>
        {note && (
          <p className="qx-dialog-note">
            <Spell>{note}</Spell>
          </p>
        )}
        {warning && (
          <div role="note" className="qx-warning-box qx-dialog-question-warning">
            <Icon name="triangle-exclamation" />
            <span>
              <Spell>{warning}</Spell>
            </span>
          </div>
        )}
        {details.length > 0 && (
          <ul className="qx-dialog-details">
            {[...new Set(details)].map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        )}
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" onClick={() => onAnswer(false)}>
          <Spell>{cancelText}</Spell>
        </Button>
        <Button variant={destructive ? 'destructive' : 'primary'} onClick={() => onAnswer(true)}>
          <Spell>{confirmText}</Spell>
        </Button>
      </div>
    </Dialog>
  );
}
