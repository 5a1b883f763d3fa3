import type { Unsubscribe } from '../../../../../../shared/ipc/surfaces';
import type { Log } from '../../../../../../shared/log';
import type { ArrangementContent } from '../../../../../../shared/songs/slide/song-slot';
import { type PreviewGate, previewGate } from '../../../../window/previews/preview-gate';
import { createEdits, type PrepareEdit } from './edits';
import type { OpenEngine } from './engine-seat';
import { createOpening, type Opening } from './opening';
import { createPlaying, type Playing } from './playing';
import { createSongOnStage, type SongOnStage } from './song-on-stage';

/**
 * The song as it is being edited, drawn on a stage of the editor's own and heard on this computer's speakers. Nothing of it
 * reaches a service: while one plays, the song is only looked at.
 */
export interface EditorPreview
  extends Playing,
    Pick<SongOnStage, 'state' | 'showPage'>,
    Pick<Opening, 'attach' | 'setStill' | 'setCueAudition'> {
  /** The edit as it stands. An open song takes it as soon as the hand rests. */
  edit(content: ArrangementContent): void;
  /** A file has landed that the edit may have waited for. */
  prepareAgain(): void;
  /** Stops with all others of the window, until what it answers is called: then it has ended, too. */
  follow(): Unsubscribe;
}

export interface EditorPreviewPorts {
  readonly open: OpenEngine;
  readonly prepare: PrepareEdit;
  readonly log: Pick<Log, 'warn'>;
  readonly gate?: PreviewGate;
}

export function createEditorPreview({ open, prepare, log, gate = previewGate }: EditorPreviewPorts): EditorPreview {
  const song = createSongOnStage(open);
  const edits = createEdits(song, prepare);
  const opening = createOpening(song, edits, log);
  const { pause, ...playing } = createPlaying(song, edits, opening, gate);

  return {
    ...playing,
    state: song.state,
    showPage: song.showPage,
    attach: opening.attach,
    setStill: opening.setStill,
    setCueAudition: opening.setCueAudition,
    edit(content) {
      if (content === edits.latest) return;
      const isFirst = edits.latest === null;
      edits.change(content);
      if (isFirst) void opening.show();
      else edits.catchUpAtRest();
    },
    prepareAgain: edits.catchUpAtRest,
    follow() {
      const unfollow = gate.onStopAll(pause);
      void opening.show();
      return () => {
        unfollow();
        opening.stop();
      };
    },
  };
}
