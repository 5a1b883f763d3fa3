/*
 * Stands between the windows and the playlist code: raw input is picked apart by the readers and
 * passed on as ids, records and numbers. Changes to playlists and slides go to `service`; the
 * clipboard, checks, slide keys and the download queue have ports of their own. The readers run
 * while a call's arguments are put together, so one that throws stops the request before the
 * service is reached. The requests for transition facts and media coverage wait for the catalogue
 * first.
 */
import { num, numberOrNull, recordOf, textOrNull } from '../../../shared/values/json';
import { idOf } from '../../utils/read-id';
import { readMediaPick, readOptions } from './arguments';
import { pasteSlide } from './paste';
import type { PlaylistChannelPorts, PlaylistHandlers } from './ports';

/** The windows' requests about playlists and slides, but for those of song slides. A refusal fails the request. */
export function createPlaylistHandlers(ports: PlaylistChannelPorts) {
  const { service, coverage, keys, clipboard, issues, queue, catalogueReady } = ports;

  // Only some of the channels are here, hence the `Partial` at the end. `satisfies` still checks
  // each handler against the contract, while the result keeps its own narrower type.
  return {
    create: (playlist) => service.create(recordOf(playlist)),
    getAll: service.getAll,
    // An id that can't be read isn't refused here: the lookup finds nothing and answers null.
    get: (id) => service.getById(idOf(id)),
    getWithSlides: (id) => service.getWithSlides(idOf(id)),
    update(raw) {
      const { id, data } = recordOf(raw);
      return service.update(idOf(id), recordOf(data));
    },
    delete: (id) => service.delete(idOf(id)),
    duplicate: (id, overrides) => service.duplicatePlaylist(idOf(id), recordOf(overrides)),
    markPlayed: (id) => service.markPlayed(idOf(id)),
    markEngaged: (id) => service.markEngaged(idOf(id)),

    addSlide(raw) {
      const { playlistId, fileId, position, groupId, options } = recordOf(raw);
      // A position or group that can't be read becomes null instead of an error. The pair is
      // spread into the call, so its order must stay that of the service's parameters.
      const place = [numberOrNull(position), textOrNull(groupId)] as const;
      return service.addSlide(idOf(playlistId), idOf(fileId), ...place, readOptions(options));
    },
    addBackgroundSlide(raw) {
      const { playlistId, data, options } = recordOf(raw);
      return service.addBackgroundSlide(idOf(playlistId), recordOf(data), readOptions(options));
    },
    addSlideshow(raw) {
      const { playlistId, data, options } = recordOf(raw);
      return service.addSlideshow(idOf(playlistId), recordOf(data), readOptions(options));
    },
    deleteSlide: (slideId) => service.deleteSlide(idOf(slideId)),
    duplicateSlide: (slideId) => service.duplicateSlide(idOf(slideId)),
    moveSlide(raw) {
      const { slideId, newPosition } = recordOf(raw);
      // NaN stands for a position that can't be read, so that it isn't mistaken for a real one
      // such as 0.
      return service.moveSlide(idOf(slideId), num(newPosition) ?? Number.NaN);
    },
    getSlideClipboardData: (slideId) => clipboard.serialiseSlideForClipboard(idOf(slideId)),
    // Takes the whole `ports`, since a paste also needs the queue and the log.
    pasteSlide: (raw) => pasteSlide(ports, raw),

    updateSlide(raw) {
      const { slideId, data } = recordOf(raw);
      return service.updateSlide(idOf(slideId), recordOf(data));
    },
    ensureSlideKey: (slideId) => keys.ensureSlideKey(idOf(slideId), { queuePads: true }),
    rearrangeSlideToAudio(raw) {
      const { slideId, audioFileId } = recordOf(raw);
      return service.rearrangeSlideToAudio(idOf(slideId), idOf(audioFileId));
    },
    removeAudioFromSlide: (slideId) => service.removeAudioFromSlide(idOf(slideId)),
    changeSlideMedia(raw) {
      const { slideId, pick } = recordOf(raw);
      // `readMediaPick` throws on an unknown or incomplete pick, so the slide then keeps the media
      // it has.
      return service.changeSlideMedia(idOf(slideId), readMediaPick(pick));
    },
    convertSlideToGroupEntry(raw) {
      const { slideId, audioSlot } = recordOf(raw);
      return service.convertSlideToGroupEntry(idOf(slideId), recordOf(audioSlot));
    },
    convertGroupEntryToSlide: (slideId) => service.convertGroupEntryToSlide(idOf(slideId)),

    setTransition(raw) {
      const { slideId, data } = recordOf(raw);
      return service.setTransition(idOf(slideId), recordOf(data));
    },
    // A pad's item can be named only once the catalogue is known.
    async transitionFacts(slideId) {
      await catalogueReady();
      return service.getTransitionFacts(idOf(slideId));
    },
    // Coverage waits in the same way. If `catalogueReady` rejects, the request fails and coverage
    // isn't asked for.
    async mediaCoverage(playlistId) {
      await catalogueReady();
      return coverage.getMediaCoverage(idOf(playlistId));
    },

    validate(raw) {
      const { playlistId, force } = recordOf(raw);
      // Only the boolean true forces a check; 'yes' or 1 counts as false.
      return issues.validatePlaylist(idOf(playlistId), force === true);
    },
    getBackgroundIssues: (playlistId) => issues.getMissingBackgroundIssues(idOf(playlistId)),
    async downloadMissing(playlistId) {
      const answer = await issues.downloadMissing(idOf(playlistId));
      // Noted once the answer is here, with the ids that it names, so a request that failed leaves
      // no note.
      queue.logQueueRequest('missing-media', answer.fileIds);
      return answer;
    },
    async requeueFile(fileId) {
      // The queue takes a list, so the single id is wrapped. What is noted and answered is what
      // the queue reports back, not the id that came in.
      const { queuedCount, queuedFileIds } = await queue.requeueFiles([idOf(fileId)]);
      queue.logQueueRequest('missing-media', queuedFileIds);
      return { success: true, queuedCount, queuedFileIds };
    },
  } satisfies Partial<PlaylistHandlers>;
}
