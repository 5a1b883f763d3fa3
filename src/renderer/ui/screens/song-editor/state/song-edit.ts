import { createStore, type StoreApi } from 'zustand/vanilla';
import type {
  SongEditorOpening,
  SongSaveChoice,
  SongSaveOutcome,
  SongSaveRefusal,
} from '../../../../../shared/ipc/songs';
import { sameSongLiveLock } from '../../../../../shared/songs/on-air/song-reports';
import type { ArrangementContent, SlotArrangement } from '../../../../../shared/songs/slide/song-slot';
import { hasChanges } from '../facts/changes';
import { heldBy, type OnAir } from '../facts/song-on-air';

/** A song under edit, and the way out of it: nothing is stored before a Save. */
export interface SongEdit {
  readonly state: StoreApi<SongEditState>;
  change(changes: Partial<ArrangementContent>): void;
  changeArrangement(changes: Partial<SlotArrangement>): void;
  /** The song as the room has it now; the edit keeps to what that can still take. */
  follow(onAir: OnAir | null): void;

  /** Closes the editor, with changes only once the operator has said what becomes of them; answers whether it did. */
  leave(): Promise<boolean>;
  askHowToSave(): void;
  askToRevert(): void;
  /** Goes on with the edit. */
  keepEditing(): void;
  discard(): void;
  save(choice: SongSaveChoice): Promise<void>;
  dismissRefusal(): void;
}

export interface SongEditState {
  readonly edit: ArrangementContent;
  /** Null unless the song that is edited plays. */
  readonly onAir: OnAir | null;
  readonly asking: 'save' | 'revert' | 'leave' | null;
  /** Why the last Save stored nothing. */
  readonly refusal: SongSaveRefusal | null;
  readonly isSaving: boolean;
}

export interface SongEditPorts {
  readonly opening: Pick<SongEditorOpening, 'content'>;
  readonly onAir: OnAir | null;
  readonly save: (edit: ArrangementContent, choice: SongSaveChoice) => Promise<SongSaveOutcome>;
  readonly close: () => void;
}

export function createSongEdit({ opening, onAir: first, save, close }: SongEditPorts): SongEdit {
  const { content: opened } = opening;
  const state = createStore<SongEditState>(() => ({
    edit: opened,
    onAir: first,
    asking: null,
    refusal: null,
    isSaving: false,
  }));
  const { getState, setState } = state;
  /** Tells who has asked the editor to make way. */
  let answer: (isLeft: boolean) => void = () => undefined;

  function leaveNow(): void {
    close();
    answer(true);
  }

  const change = (changes: Partial<ArrangementContent>) => setState({ edit: { ...getState().edit, ...changes } });

  return {
    state,
    change,
    changeArrangement: (changes) => change({ arrangement: { ...getState().edit.arrangement, ...changes } }),
    follow(onAir) {
      const { onAir: before, edit, asking } = getState();
      if (sameOnAir(before, onAir)) return;
      setState({ onAir, edit: heldBy(edit, opened, onAir), asking: onAir && asking === 'revert' ? null : asking });
    },

    leave() {
      answer(false);
      const isLeft = new Promise<boolean>((resolve) => {
        answer = resolve;
      });
      if (hasChanges(getState().edit, opened)) setState({ asking: 'leave' });
      else leaveNow();
      return isLeft;
    },
    askHowToSave: () => setState({ asking: 'save' }),
    askToRevert: () => setState({ asking: 'revert' }),
    keepEditing() {
      answer(false);
      setState({ asking: null });
    },
    discard: leaveNow,
    async save(choice) {
      const { edit, onAir, isSaving } = getState();
      if (isSaving) return;
      setState({ isSaving: true, refusal: null });
      const outcome = await save(heldBy(edit, opened, onAir), choice);
      setState({ isSaving: false, asking: null });
      if (outcome.kind === 'saved') {
        leaveNow();
        return;
      }
      answer(false);
      setState({ refusal: outcome.reason });
    },
    dismissRefusal: () => setState({ refusal: null }),
  };
}

function sameOnAir(a: OnAir | null, b: OnAir | null): boolean {
  if (!a || !b) return a === b;
  return a.inService === b.inService && sameSongLiveLock(a.lock, b.lock);
}
