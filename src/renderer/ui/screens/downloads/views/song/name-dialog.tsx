/*
 * Asks for an arrangement's name in a dialog that is open as long as `naming` is set. NameForm is
 * mounted only then, so its field starts afresh with each opening. Submitting hands the trimmed
 * name to `onName`, and the dialog closes if the answer is true.
 */
import { type FormEvent, useId, useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Dialog, DialogTitle, useUnsavedWords } from '../../../../kit/dialogs/dialog';
import { Spell } from '../../../../window/spelling/spelling';

/** An arrangement that is given a name, or a copy of it that is. */
export interface Naming {
  readonly kind: 'rename' | 'duplicate';
  readonly arrangementId: string;
  /** What the field starts with. */
  readonly name: string;
}

const WORDS = {
  rename: { heading: 'Rename arrangement', confirm: 'Save' },
  duplicate: { heading: 'Duplicate arrangement', confirm: 'Duplicate' },
} as const;

export function NameDialog({
  naming,
  onName,
  onClose,
}: {
  readonly naming: Naming | null;
  /** Answers whether it is done: a refusal keeps the dialog, with what was typed in it. */
  readonly onName: (naming: Naming, name: string) => Promise<boolean>;
  readonly onClose: () => void;
}) {
  if (!naming) return null;
  return (
    <Dialog open onClose={onClose}>
      <NameForm naming={naming} onName={onName} onClose={onClose} />
    </Dialog>
  );
}

/**
 * Narrows `naming` to what is not null, since NameDialog has already returned in that case.
 */
function NameForm({ naming, onName, onClose }: Parameters<typeof NameDialog>[0] & { readonly naming: Naming }) {
  const [typed, setTyped] = useState(naming.name);
  const [isBusy, setIsBusy] = useState(false);
  const id = useId();
  // Compares the text as typed and not as trimmed, so a single added space already counts as
  // unsaved.
  useUnsavedWords(typed !== naming.name);
  // "  Sunday " goes out as "Sunday", and a field of spaces becomes '', which disables the confirm
  // button.
  const name = typed.trim();
  const { heading, confirm } = WORDS[naming.kind];

  async function submit(event: FormEvent): Promise<void> {
    // Without this the browser would submit the form itself and load a page anew.
    event.preventDefault();
    // Turns away an empty name, and a second submission while the first is still awaited.
    if (name === '' || isBusy) return;
    setIsBusy(true);
    const isDone = await onName(naming, name);
    // Ends before the answer is looked at, so that after a refusal the same form can be sent
    // again.
    setIsBusy(false);
    if (isDone) onClose();
  }

  return (
    <form onSubmit={submit}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>{heading}</Spell>
        </DialogTitle>
        <div>
          <label className="qx-field-label" htmlFor={id}>
            <Spell>Arrangement name</Spell>
          </label>
          <input
            id={id}
            className="form-control"
            value={typed}
            onChange={({ currentTarget }) => setTyped(currentTarget.value)}
          />
        </div>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" onClick={onClose}>
          <Spell>Cancel</Spell>
        </Button>
        <Button variant="primary" type="submit" disabled={name === ''} busy={isBusy}>
          <Spell>{confirm}</Spell>
        </Button>
      </div>
    </form>
  );
}
