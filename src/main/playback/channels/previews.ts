/*
 * Prepares slides for drawing without going through the session. Each request reads its ids first
 * and answers null when one is unreadable; the work itself runs inside attemptPreview, which turns
 * a thrown failure into a log line and null. Song previews and edited arrangements then pass
 * through edited, which gives them the form a queue would hold and has a missing pad asked for.
 */
import { type FieldEventsCarrying, type FieldFacts, type LogLevel, reasonOf } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { arrangementContentOf } from '../../../shared/songs/slide/edited-content';
import { readId } from '../../utils/read-id';
import type { PlaybackChannelPorts, PlaybackHandlers } from './ports';
import type { QueuedSongs } from './songs/queued-songs';

type PreviewHandlers = Pick<
  PlaybackHandlers,
  'prepareSlide' | 'getSongPreview' | 'getArrangementPreview' | 'getNewArrangementPreview'
>;

/** Slides for the panels that draw them, outside any session. Whatever goes wrong, there is nothing to draw. */
export function createPreviews(
  { loader, arrangements, log }: PlaybackChannelPorts,
  { asQueued, askForPad }: QueuedSongs,
): PreviewHandlers {
  // The preparing step comes as a function so that it runs inside the try. A slide prepared while
  // the arguments are built would throw past it and reach the window.
  function attemptPreview(
    level: LogLevel,
    failed: FieldEventsCarrying<FieldFacts>,
    item: FieldFacts,
    prepare: () => PreparedSlide | null,
  ): PreparedSlide | null {
    try {
      return prepare();
    } catch (failure) {
      log[level](failed, { ...item, error: reasonOf(failure) });
      return null;
    }
  }

  /** An edit may have moved the song to a key whose pad isn't here. */
  function edited(slide: PreparedSlide | null): PreparedSlide | null {
    // The pad is checked on the queued form, not on the slide as it was loaded, because the queued
    // form has the pads of the song's own key.
    const queued = slide && asQueued(slide);
    if (queued) askForPad(queued);
    return queued;
  }

  return {
    prepareSlide(asked) {
      const slideId = readId(asked);
      if (slideId === null) return null;
      return attemptPreview('error', 'playback.ipc.prepare-slide-failed', { slideId }, () =>
        loader.prepareOneSlide(slideId),
      );
    },
    getSongPreview(asked, content) {
      const slideId = readId(asked);
      if (slideId === null) return null;
      return attemptPreview('warn', 'playback.ipc.song-preview-failed', { slideId }, () =>
        edited(loader.prepareSongPreview(slideId, arrangementContentOf(content))),
      );
    },
    getArrangementPreview(asked, content) {
      const arrangementId = readId(asked);
      if (arrangementId === null) return null;
      return attemptPreview('warn', 'playback.ipc.arrangement-preview-failed', { arrangementId }, () => {
        // Only given content counts as an edit. Without it the slide still takes its queued form,
        // but no pad is asked for.
        if (content !== null && content !== undefined) {
          return edited(arrangements.prepareArrangement(arrangementId, arrangementContentOf(content)));
        }
        const slide = arrangements.prepareArrangement(arrangementId, null);
        return slide && asQueued(slide);
      });
    },
    getNewArrangementPreview(askedSong, askedFile, content) {
      const songId = readId(askedSong);
      const fileId = readId(askedFile);
      if (songId === null || fileId === null) return null;
      return attemptPreview('warn', 'playback.ipc.new-arrangement-preview-failed', { songId }, () =>
        edited(arrangements.prepareNewArrangement(songId, fileId, arrangementContentOf(content))),
      );
    },
  };
}
