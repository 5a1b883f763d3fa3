/*
 * Edits a playlist's title and description in a dialog whose heading, starting words, confirm
 * label and submit function all come from the prompt in the store. The form keeps the typed words
 * in local state and hands them to the prompt on submit. It closes when the prompt reports
 * success; otherwise it stays open with the words intact.
 */
import { type FormEvent, useId, useState } from 'react';
import { Button } from '../../../kit/controls/button';
import { TextArea } from '../../../kit/controls/text-area';
import { Dialog, DialogTitle, useUnsavedWords } from '../../../kit/dialogs/dialog';
import { Spell } from '../../../window/spelling/spelling';
import { type DetailsPrompt, usePlaylists, usePlaylistsStore } from '../editor';

/** A playlist's title and description. */
export function DetailsDialog() {
  const { closeDialog } = usePlaylistsStore();
  const prompt = usePlaylists((state) => state.details);
  if (!prompt) return null;
  // The form copies the prompt into state once, when it mounts. Keying it by heading makes a
  // prompt with another heading start a new form with its own words.
  return (
    <Dialog open onClose={closeDialog}>
      <DetailsForm key={prompt.heading} prompt={prompt} onClose={closeDialog} />
    </Dialog>
  );
}

function DetailsForm({ prompt, onClose }: { readonly prompt: DetailsPrompt; readonly onClose: () => void }) {
  const [title, setTitle] = useState(prompt.title);
  const [description, setDescription] = useState(prompt.description);
  const [isMissing, setIsMissing] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const id = useId();
  // The comparison is with the raw text, so even an added space counts as a change.
  useUnsavedWords(title !== prompt.title || description !== prompt.description);

  // Trims both fields before handing them over: "  Sunday " is sent as "Sunday", and a description
  // of nothing but spaces is sent as null.
  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (title.trim() === '') return setIsMissing(true);
    // Enter in the title field submits the form as well, so a second submit is stopped here and
    // not left to the button.
    if (isBusy) return;
    setIsBusy(true);
    const isDone = await prompt.submit({ title: title.trim(), description: description.trim() || null });
    setIsBusy(false);
    if (isDone) onClose();
  }

  return (
    <form onSubmit={submit}>
      <div className="qx-dialog-body">
        <DialogTitle>{prompt.heading}</DialogTitle>
        <div>
          <label className="qx-field-label" htmlFor={`${id}-title`}>
            <Spell>Title</Spell>
          </label>
          <input
            className="form-control"
            id={`${id}-title`}
            value={title}
            aria-invalid={isMissing}
            aria-describedby={`${id}-missing`}
            onChange={({ currentTarget }) => {
              setTitle(currentTarget.value);
              // Typing takes the error away at once; the title is checked again at the next
              // submit.
              setIsMissing(false);
            }}
          />
          <div className="qx-field-error" role="alert" id={`${id}-missing`}>
            {isMissing && <Spell>Please enter a title</Spell>}
          </div>
        </div>
        <div>
          <label className="qx-field-label" htmlFor={`${id}-description`}>
            <Spell>Description</Spell>
          </label>
          <TextArea
            className="form-control"
            id={`${id}-description`}
            rows={2}
            value={description}
            onChange={setDescription}
          />
        </div>
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" onClick={onClose}>
          <Spell>Cancel</Spell>
        </Button>
        <Button variant="primary" type="submit" busy={isBusy}>
          {prompt.confirmLabel}
        </Button>
      </div>
    </form>
  );
}
