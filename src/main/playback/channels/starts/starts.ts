/*
 * Answers the requests that start playback: each handler reads an id or item out of an unknown
 * payload, has the slide or playlist prepared, and hands it to the session. Reading comes first,
 * so a request without a usable id is refused before anything loads. The session then reports that
 * it started, that it refuses, or that the operator must confirm, and only a start that went
 * through leads on to pads, playing and noting the use. Loading and starting run inside one guard
 * that turns a thrown failure into a log line and a refusal.
 */
import { PLAYBACK_REFUSAL_COPY } from '../../../../shared/customer-copy/playlists';
import type { OneSlideStartAnswer, Refusal } from '../../../../shared/ipc/playback';
import { type FieldEventsCarrying, type FieldFacts, reasonOf } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { type JsonRecord, numberOrNull, recordOf } from '../../../../shared/values/json';
import { readId } from '../../../utils/read-id';
import type { LibraryMediaItem, OneSlideStartOutcome, PlaylistStartOptions } from '../../session/ports/start';
import { DONE, refusalAnswer, refused } from '../answers';
import type { PlaybackChannelPorts, PlaybackHandlers } from '../ports';
import type { QueuedSongs } from '../songs/queued-songs';
import { songEditPreparer } from '../songs/song-edit-source';
import { parseLibraryMediaItem } from './library-media-item';

type StartHandlers = Pick<
  PlaybackHandlers,
  'start' | 'startSingle' | 'startPreview' | 'startArrangement' | 'startSongEdit'
>;

/** The doors to a session. A playlist waits for the Play that follows; everything else plays at once. */
export function createStarts(ports: PlaybackChannelPorts, { asQueued, askForPad }: QueuedSongs): StartHandlers {
  const { session, song, loader, arrangements, log } = ports;

  /** A window can't read a failure: the log is told of it, and the operator that nothing plays. */
  function attemptStart<Answer>(
    failed: FieldEventsCarrying<FieldFacts>,
    item: FieldFacts,
    start: () => Answer,
  ): Answer | Refusal {
    // Only what is thrown synchronously is caught; a promise returned by the callback would reject
    // past this guard.
    try {
      return start();
    } catch (failure) {
      log.error(failed, { ...item, error: reasonOf(failure) });
      return refused(PLAYBACK_REFUSAL_COPY.cannotPlay);
    }
  }

  function startOneSlide(prepared: PreparedSlide | null, confirmed: unknown): OneSlideStartAnswer {
    if (!prepared) return refused(PLAYBACK_REFUSAL_COPY.slideGone);
    // Nothing follows it: on black, its connector would wait for the operator to go on to nothing.
    const slide = { ...asQueued(prepared), transition: null };
    // Started as a single, so it stands as a session of its own. Only the boolean true confirms; a
    // truthy 1 does not.
    const outcome = session.startPreview(slide, { asSingle: true, confirmed: confirmed === true });
    if (outcome !== 'started') return declined(outcome);
    // Pad and play come after the outcome is known. Before it, a declined request would set going
    // the playlist that is still on air.
    askForPad(slide);
    session.play();
    return DONE;
  }

  /** The item plays also when its use can't be noted. */
  function dateUse(failed: FieldEventsCarrying<FieldFacts>, item: FieldFacts, date: () => void): void {
    // This runs inside the start's guard while the item already plays. Uncaught here, the failure
    // would reach that guard and tell the operator that nothing can be played.
    try {
      date();
    } catch (failure) {
      log.warn(failed, { ...item, error: reasonOf(failure) });
    }
  }

  return {
    start(payload) {
      const asked = recordOf(payload);
      const playlistId = readId(asked.playlistId);
      return attemptStart('playback.ipc.start-failed', { playlistId }, () => {
        const playlist = loader.loadPlaylist(playlistId);
        if (!playlist) return refused(PLAYBACK_REFUSAL_COPY.playlistGone);
        const outcome = session.start(playlist, { ...startOptions(asked), ...resumeOption(asked) });
        if (outcome !== 'started') {
          // A question to the operator is no failure, so it goes back unlogged; only a refusal
          // gets a warning.
          if ('needsConfirmation' in outcome) return outcome;
          log.warn('playback.start.refused', { playlistId, reason: outcome.refused });
          return refused(outcome.refused);
        }
        for (const musicKey of song.missingPadKeys()) ports.songPadMissing(musicKey);
        return DONE;
      });
    },
    startSingle(payload) {
      const asked = recordOf(payload);
      const item = parseLibraryMediaItem(asked.item);
      if (!item) return refused(PLAYBACK_REFUSAL_COPY.noFile);
      const { fileId } = item;
      return attemptStart('playback.ipc.start-single-failed', { fileId }, () => {
        const startAtSec = numberOrNull(asked.startAtSec);
        const outcome = session.startSingle(item, {
          ...startOptions(asked),
          ...(startAtSec !== null && { startAtSec }),
        });
        if (outcome !== 'started') return declined(outcome);
        session.play();
        if (asked.context === 'downloads_view' && playsOverTime(item)) {
          dateUse('playback.ipc.date-use-failed', { fileId }, () => ports.playedFromDownloads(fileId));
        }
        return DONE;
      });
    },
    startPreview(payload) {
      const { slideId: asked, confirmed } = recordOf(payload);
      const slideId = readId(asked);
      if (slideId === null) return refused(PLAYBACK_REFUSAL_COPY.noSlide);
      return attemptStart('playback.ipc.start-preview-failed', { slideId }, () =>
        startOneSlide(loader.prepareOneSlide(slideId), confirmed),
      );
    },
    startArrangement(payload) {
      const { arrangementId: asked, confirmed } = recordOf(payload);
      const arrangementId = readId(asked);
      if (arrangementId === null) return refused(PLAYBACK_REFUSAL_COPY.noArrangement);
      return attemptStart('playback.ipc.start-arrangement-failed', { arrangementId }, () => {
        // Null content means the arrangement as stored, without an edit.
        const answer = startOneSlide(arrangements.prepareArrangement(arrangementId, null), confirmed);
        // A start that was refused or awaits confirmation does not count as a use.
        if (answer.success) {
          const date = () => ports.playedArrangement(arrangementId);
          dateUse('playback.ipc.arrangement-use-failed', { arrangementId }, date);
        }
        return answer;
      });
    },
    startSongEdit(payload) {
      const { from, content, confirmed } = recordOf(payload);
      // This only picks the source. The content is read in prepare, which throws for an unreadable
      // edit and therefore has to be called inside the guard.
      const edited = songEditPreparer(ports, from, content);
      if (!edited) return refused(PLAYBACK_REFUSAL_COPY.noSong);
      return attemptStart('playback.ipc.start-song-edit-failed', { itemId: edited.itemId }, () =>
        startOneSlide(edited.prepare(), confirmed),
      );
    },
  };
}

/**
 * Outcomes other than a start are of two kinds: a refusal becomes an answer with its text, and a
 * request for confirmation passes through unchanged.
 */
function declined(outcome: Exclude<OneSlideStartOutcome, 'started'>): OneSlideStartAnswer {
  return 'refused' in outcome ? refusalAnswer(outcome.refused) : outcome;
}

/**
 * A context that is no text is left out altogether instead of being passed as undefined.
 */
function startOptions({ context, confirmed }: JsonRecord) {
  return { confirmed: confirmed === true, ...(typeof context === 'string' && { context }) };
}

/**
 * Index and seconds are needed together: an index of '1' with 12 seconds gives no resume point.
 * The slide id is optional, and an unreadable one drops only itself.
 */
function resumeOption({ resumeAt }: JsonRecord): Pick<PlaylistStartOptions, 'resumeAt'> {
  const asked = recordOf(resumeAt);
  const index = numberOrNull(asked.index);
  const seconds = numberOrNull(asked.seconds);
  const slideId = readId(asked.slideId);
  if (index === null || seconds === null) return {};
  return { resumeAt: { index, seconds, ...(slideId !== null && { slideId }) } };
}

/**
 * An unknown media type is null and counts as not playing over time, so its use is not noted.
 */
function playsOverTime({ mediaType }: LibraryMediaItem): boolean {
  return mediaType === 'audio' || mediaType === 'video';
}
