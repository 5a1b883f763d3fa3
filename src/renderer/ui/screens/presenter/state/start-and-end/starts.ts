/*
 * Decides whether a library item or a preview may sound, and clears the way for it. A playlist on
 * air is stopped only after the operator agrees, and the session check is made again after the
 * question because the service may have ended meanwhile. An item then goes through the resume
 * question, the start in the main process and the handling of its outcome. Both requests resolve
 * to a boolean that tells the caller whether to go on or whether the matter is dealt with.
 */
import { isStreamingUrl } from '../../../../../../engine/media/media-source';
import { OVER_PLAYLIST_COPY, PREVIEW_OVER_SINGLE_COPY } from '../../../../../../shared/customer-copy/playback';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../../shared/customer-copy/playlists';
import { startAndPresent, startOneSlide } from '../../../../window/playback/start-and-present';
import type { SinglePlayRequest } from '../../../../window/ports/single-play-port';
import { previewGate } from '../../../../window/previews/preview-gate';
import type { StartQuestion, StoreContext } from '../context';
import type { Levels } from '../controls/levels';
import { isSessionActive } from '../selectors';
import type { ExitActions } from './exit';
import type { Resume } from './resume';

/** Who wants to sound while something may be on air. */
export interface StartActions {
  /** Plays an item of the library; answers whether the presenter has anything to show: the item, or why it can't be played. */
  requestSingle(request: SinglePlayRequest): Promise<boolean>;
  /** Whether a preview may sound. */
  requestPreview(): Promise<boolean>;
}

export interface StartParts extends ExitActions {
  readonly question: StartQuestion;
  readonly resume: Resume;
  readonly levels: Pick<Levels, 'readMaster'>;
  /** The item has to come over the network first. */
  readonly streamStarts: () => void;
}

export function createStarts(context: StoreContext, parts: StartParts): StartActions {
  const { api, shell, get, set, log } = context;
  const { question, resume, levels, exitPlayback, streamStarts } = parts;

  const isPlaylistLive = () => get().snapshot?.sessionTag === 'playlist';
  // Asked in two places: before a live playlist is stopped, and from within the start when one has
  // come on air since.
  const mayStopPlaylist = () => question.ask({ kind: 'single', destructive: false, ...OVER_PLAYLIST_COPY.single });

  /** Back to where Play was pressed. */
  function goBack(): void {
    const { singleRequestSource: source, navigateTo, setSingleRequestSource } = shell.getState();
    if (!source) return;
    navigateTo(source);
    setSingleRequestSource(null);
  }

  // The context is split off because it travels beside the item in the call, not inside it.
  async function startSingle({ context: playContext, ...item }: SinglePlayRequest): Promise<boolean> {
    const { fileId } = item;
    // The two run side by side and both finish before the start. The master level is only read
    // here; applyMaster sets it once the item has started.
    const [startAtSec, applyMaster] = await Promise.all([resume.askPosition(item), levels.readMaster()]);
    const { outcome, answer } = await startAndPresent({
      start: (confirmed) =>
        startOneSlide(() =>
          api.playback.startSingle({
            item,
            ...(confirmed && { confirmed }),
            context: playContext,
            ...(startAtSec !== null && { startAtSec }),
          }),
        ),
      // A playlist may have been started while the operator read a question.
      ask: mayStopPlaylist,
      present: showPresenter,
    });
    // Both messages are cleared because a locked message left from an earlier item would still
    // stand in place of the presenter.
    if (outcome === 'started') {
      set({ error: null, lockedMessage: null });
      applyMaster();
      resume.begin(item);
      if (isStreamingUrl(item.mediaUrl)) streamStarts();
      return true;
    }
    // The operator's No counts as dealt with: true, though nothing plays.
    if (outcome === 'declined') {
      goBack();
      return true;
    }
    const { reason, error } = answer;
    // This refusal is shown in the presenter itself, so the result is true. The main process's own
    // wording wins over the standard copy when it sends one.
    if (reason === 'file_unavailable') {
      log.event('playback.single.file-unavailable', { fileId });
      set({ lockedMessage: error ?? PLAYBACK_REFUSAL_COPY.fileUnavailable, error: null });
      previewGate.stopAll();
      showPresenter();
      return true;
    }
    // Other refusals set no message here; false leaves it to the caller.
    log.warn('playback.single.refused', { fileId, reason: error ?? 'unknown' });
    return false;
  }

  /** A view that is on show would start anew. */
  function showPresenter(): void {
    if (shell.getState().view !== 'playback') shell.getState().navigateTo('playback');
  }

  return {
    async requestSingle(request) {
      const { fileId, context: playContext } = request;
      // Without a file nothing is asked, stopped or logged.
      if (!fileId) return false;
      log.event('playback.single.requested', { fileId, context: playContext });
      // Only a playlist is asked about; a single on air makes way without a question.
      if (isPlaylistLive() && !(await mayStopPlaylist())) {
        goBack();
        return true;
      }
      if (isSessionActive(get())) await exitPlayback({ skipNavigation: true });
      return startSingle(request);
    },
    async requestPreview() {
      if (!isSessionActive(get())) return true;
      // A preview never pushes aside a question that is already open.
      if (question.state.getState()) return false;
      const words = isPlaylistLive() ? OVER_PLAYLIST_COPY.preview : PREVIEW_OVER_SINGLE_COPY;
      if (!(await question.ask({ kind: 'preview', destructive: false, ...words }))) return false;
      // The service may have ended by itself meanwhile.
      if (isSessionActive(get())) await exitPlayback({ skipNavigation: true });
      // The earlier Play request is over, so a later goBack must not navigate to its source.
      shell.getState().setSingleRequestSource(null);
      return true;
    },
  };
}
