/*
 * Asks the operator before an edit is reverted or left, with both questions built on one small
 * dialog. The frame mounts the one that the edit's state asks for. Each answer calls a method of
 * the edit, and closing the dialog counts as going on with the edit.
 */
import type { ReactNode } from 'react';
import { SONG_EDITOR_COPY } from '../../../../../../shared/customer-copy/songs';
import { Button } from '../../../../kit/controls/button';
import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { Spell } from '../../../../window/spelling/spelling';
import { EDITOR_COPY } from '../../copy';
import { leaveMessage, revertsTo, revertTitle } from '../../facts/save-options';
import { useEditor, useSong } from '../editor-context';
import { SentenceWords } from '../sentence';
import { beginHere } from './begin-here';

/** A slide's own copy makes way for the saved arrangement that it came from. */
export function RevertQuestion() {
  const { opening, song } = useEditor();
  // Reverting is itself a save, of the kind 'revertToSource', so its button is held while a save
  // runs and a second one can't be started from here.
  const isSaving = useSong((state) => state.isSaving);
  // Cancel comes first and so gets the focus without a mark of its own; putting the destructive
  // button before it would change that.
  return (
    <Question
      title={<SentenceWords of={revertTitle(revertsTo(opening.target) ?? '')} />}
      message={<Spell>{EDITOR_COPY.revertMessage}</Spell>}
    >
      <Button variant="ghost" onClick={song.keepEditing}>
        <Spell>Cancel</Spell>
      </Button>
      <Button variant="destructive" disabled={isSaving} onClick={() => song.save({ kind: 'revertToSource' })}>
        <Spell>{SONG_EDITOR_COPY.revert}</Spell>
      </Button>
    </Question>
  );
}

/**
 * Discard stands first, so Keep editing is marked with beginHere: without the mark, a stray Enter
 * would throw the edit away. Save doesn't save from here but asks how to, since the kind, and for
 * a new arrangement the name, are still to be settled.
 */
export function LeaveQuestion() {
  const { opening, song, isStill } = useEditor();
  return (
    <Question
      title={<Spell>{EDITOR_COPY.leaveTitle}</Spell>}
      message={<SentenceWords of={leaveMessage(opening.song.title, isStill)} />}
    >
      <Button variant="destructive" onClick={song.discard}>
        <Spell>Discard</Spell>
      </Button>
      <Button variant="ghost" ref={beginHere} onClick={song.keepEditing}>
        <Spell>Keep editing</Spell>
      </Button>
      <Button variant="primary" onClick={song.askHowToSave}>
        <Spell>Save</Spell>
      </Button>
    </Question>
  );
}

/**
 * Every close that isn't one of the given buttons ends in keepEditing, so the edit isn't lost by
 * dismissing a question.
 */
function Question({
  title,
  message,
  children,
}: {
  readonly title: ReactNode;
  readonly message: ReactNode;
  readonly children: ReactNode;
}) {
  const { song } = useEditor();
  return (
    <Dialog open showClose={false} onClose={song.keepEditing}>
      <div className="qx-dialog-body">
        <DialogTitle>{title}</DialogTitle>
        <p>{message}</p>
      </div>
      <div className="qx-dialog-actions">{children}</div>
    </Dialog>
  );
}
