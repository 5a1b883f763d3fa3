/*
 * Asks where an edit is to be saved and, for a new arrangement, under what name. The options
 * follow from the opening's target: with more than one they are drawn as radio cards, else only
 * the name field shows. The chosen kind and the name are local until the form is submitted, when
 * save() checks them and hands them to the edit.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { RadioCardList, RadioCardRadio } from '../../../../kit/controls/choices/radio-cards';
import { Dialog, DialogTitle, useUnsavedWords } from '../../../../kit/dialogs/dialog';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { EDITOR_COPY } from '../../copy';
import { saveOptions } from '../../facts/save-options';
import { useEditor, useSong } from '../editor-context';
import { SentenceWords } from '../sentence';

/** Where the edit goes. With only a new arrangement to make, it asks for nothing but its name. */
export function SaveQuestion() {
  const { opening, song } = useEditor();
  const isSaving = useSong((state) => state.isSaving);
  const options = saveOptions(opening.target);
  // The first option is chosen beforehand. An empty list gives undefined, and save() then does
  // nothing.
  const [kind, setKind] = useState(options[0]?.kind);
  const [name, setName] = useState('');
  const nameField = useRef<HTMLInputElement>(null);
  // Joins the radios into one group, under a name that no other group on the page shares.
  const group = useId();
  const spell = useSpell();
  // Takes the name as typed, so even spaces count as unsaved words; a changed radio choice alone
  // doesn't.
  useUnsavedWords(name !== '');
  const isNew = kind === 'saveAsNew';
  // A name is needed only for a new arrangement. There "   " trims to nothing and keeps Save
  // disabled, while " Acoustic " passes and is stored as "Acoustic".
  const canSave = !isSaving && (!isNew || name.trim() !== '');
  // A disabled input can't take the focus, and the field is enabled only by the render in which
  // isNew becomes true. The effect runs after that render, and also on mount when a new
  // arrangement is the first option.
  useEffect(() => {
    if (isNew) nameField.current?.focus();
  }, [isNew]);

  function save(): void {
    // Checked here as well as on the button, so that no path to a submit gets round it; it also
    // rules out an undefined kind for the types below.
    if (!canSave || !kind) return;
    void song.save(kind === 'saveAsNew' ? { kind, name: name.trim() } : { kind });
  }

  return (
    <Dialog open showClose={false} onClose={song.keepEditing}>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the window anew, and
          // the edit would be gone.
          event.preventDefault();
          save();
        }}
      >
        <div className="qx-dialog-body">
          <DialogTitle>
            <Spell>{options.length > 1 ? EDITOR_COPY.saveTitle : EDITOR_COPY.nameTitle}</Spell>
          </DialogTitle>
          {options.length > 1 && (
            <>
              <p>
                <Spell>{EDITOR_COPY.saveQuestion}</Spell>
              </p>
              <RadioCardList role="radiogroup" ariaLabel={spell(EDITOR_COPY.saveQuestion)}>
                {options.map((option) => (
                  <RadioCardRadio
                    key={option.kind}
                    name={group}
                    value={option.kind}
                    icon={option.icon}
                    title={<SentenceWords of={option.title} />}
                    description={<SentenceWords of={option.detail} />}
                    checked={option.kind === kind}
                    onSelect={() => setKind(option.kind)}
                  />
                ))}
              </RadioCardList>
            </>
          )}
          <input
            ref={nameField}
            className="form-control"
            aria-label={spell('Arrangement name')}
            placeholder={spell('Arrangement name')}
            value={name}
            disabled={!isNew}
            onChange={({ currentTarget }) => setName(currentTarget.value)}
          />
        </div>
        <div className="qx-dialog-actions">
          <Button variant="ghost" onClick={song.keepEditing}>
            <Spell>Cancel</Spell>
          </Button>
          <Button variant="primary" type="submit" disabled={!canSave}>
            <Spell>Save</Spell>
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
