/*
 * Swaps the videos of a song for the song's package and turns the slides that play them into song
 * slides. Requests come in through a pull, a download or an operator's update, and those that need
 * the package go through `queuePackage`. A landing, a launch or a package that is already here
 * leads to `convertWaitingSlides`, the one place where slides change. During a service that step
 * only notes the package in `waiting`, and `afterService` takes it up again later. A slide's
 * upgrade request has to be stored before its package is queued, because the conversion may run
 * within that same call.
 */
import { isAway } from '../../../shared/files/file-status';
import { type Log, reasonOf } from '../../../shared/log';
import { isTrimmed } from '../../../shared/songs/upgrade/carried-settings';
import { nonEmptyString } from '../../../shared/values/json';
import { grouped } from '../../../shared/values/lists/grouped';
import type { FileRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { inTurns } from '../../utils/in-turns';
import { createAfterService } from '../after-service';
import { isHere, isHereOrComing, isSongPackage, landedPackage } from '../library/song-files';
import type { ConversionReason } from '../slides/place-songs';
import { playsVideo, songCanReplace } from '../views/placement';
import type { PulledReference, RequeuedFiles, StoreSong, VideoSongPorts } from './ports';
import { createTakesPackage, isSongVideo, videoVariantOf } from './takes-package';

/**
 * Slides that earlier releases made of a song's video. Where the video isn't here, the song's package comes in its place,
 * and the slides become the song once that has landed; never during a service.
 */
export interface VideoSongs<Song extends StoreSong, Reference extends PulledReference> {
  /** Of the files that a pulled playlist names, the videos that needn't be fetched. */
  routedVideos(song: Song, playlistId: string, references: readonly Reference[]): ReadonlySet<string>;
  /** Answers what is on its way, which is nothing for a package that is here; null when it can't be had. */
  queuePackage(song: Song): Promise<readonly string[] | null>;
  /** Fetches files that are missing, a song's package in place of its video. */
  requeue(fileIds: readonly string[]): Promise<RequeuedFiles>;
  /** The operator gives up the trim of a slide for its song; false when that can't be had now. */
  requestUpdate(slideId: string): Promise<boolean>;
  /**
   * Takes the id of any file; one that isn't a song's package that is here is passed over. An
   * error in the conversion reaches the caller, unlike in `settle`.
   */
  onFileComplete(fileId: string): void;
  /** For a launch: does what was left undone. Never fails. */
  settle(): Promise<unknown>;
}

export function createVideoSongs<Song extends StoreSong, Reference extends PulledReference>(
  ports: VideoSongPorts<Song, Reference> & { readonly log: Log },
): VideoSongs<Song, Reference> {
  const { files, playlists, projectSlide, convertVideo, fetchVariant, queueVariantPackage, nowMs, log } = ports;
  // Whole seconds, rounded down: 1999 ms gives 1.
  const nowSec = () => Math.floor(nowMs() / 1000);
  const takesPackage = createTakesPackage(ports);
  /** Packages that have landed during the service. */
  const waiting = new Set<string>();
  const afterService = createAfterService(ports, () => {
    // Copied and cleared before converting, since a service that has begun again makes
    // `convertWaitingSlides` put the id back. Clearing afterwards would lose it.
    const landed = [...waiting];
    waiting.clear();
    landed.forEach(convertQuietly);
  });

  // The order matters. An operator's request and a video the store has removed both override a
  // trim; without either, the slide changes only if its video is away and it has no trim to lose.
  function reasonToConvert(slide: SlideRecord, video: FileRow): ConversionReason | null {
    const row = projectSlide(slide);
    if (!songCanReplace(row)) return null;
    if (slide.songUpgradeRequestedAt !== null) return 'requested';
    if (video.contentRemovedAt !== null) return 'forced';
    return isAway(video) && !isTrimmed({ ...row }) ? 'waiting' : null;
  }

  // Covers the slides of all the variant's videos, not just those of the file that was asked for,
  // so one landing serves them together.
  function convertWaitingSlides({ fileId: packageFileId, productId, variantId }: FileRow): void {
    if (afterService.holdsBack()) {
      waiting.add(packageFileId);
      log.event('playlists.video-to-song.waiting-for-service', { packageFileId });
      return;
    }
    const videos = files.getByVariant(productId, variantId).filter(isSongVideo);
    const converted = videos.flatMap((video) =>
      playlists.getSlidesPlaying(video.fileId).filter((slide) => {
        // The reason is worked out per slide, as two slides of one video can differ: with the
        // video away, an untrimmed one is `waiting` and a trimmed one stays as it is.
        const reason = reasonToConvert(slide, video);
        return reason !== null && convertVideo(slide.id, packageFileId, reason, () => null, nowSec());
      }),
    );
    // One notice for the whole batch, and none when no slide was converted.
    if (converted.length > 0) ports.changed();
    // Has to follow the conversion, which is what frees a video of its slides. A video that is
    // here is kept even if nothing refers to it.
    for (const { fileId } of videos.filter(isAway)) {
      if (!files.isReferenced(fileId)) ports.deleteDownload(fileId);
    }
  }

  function convertLanded(packageFileId: string): void {
    // Read anew, because the package may have been removed while its id waited for a service to
    // end.
    const row = files.getById(packageFileId);
    if (row && isSongPackage(row) && isHere(row)) convertWaitingSlides(row);
  }

  // Keeps one package's failure from stopping the others, both after a service and at a launch.
  function convertQuietly(packageFileId: string): void {
    try {
      convertLanded(packageFileId);
    } catch (failure) {
      log.warn('playlists.video-to-song.failed', { slideId: null, reason: reasonOf(failure) });
    }
  }

  // Null means the package can't be had, a list with its id means a landing will follow, and an
  // empty list means that it is here already and its slides have been dealt with.
  async function queuePackage(song: Song): Promise<readonly string[] | null> {
    const fileId = await queueVariantPackage(song);
    const queued = fileId === null ? null : files.getById(fileId);
    if (!queued || !isHereOrComing(queued)) return null;
    const { productId, variantId } = song.item;
    // Searches the variant's files rather than trusting the queued row alone, so a package that
    // has landed is found under any of its ids.
    const landed = landedPackage(files.getByVariant(productId, variantId));
    if (!landed) return [queued.fileId];
    // No landing will come.
    convertWaitingSlides(landed);
    return [];
  }

  /** What comes in place of a version's videos; `others` are to be fetched as they are. */
  async function routeVariant(song: Song | null, fileIds: readonly string[]) {
    // Without a song, nothing is routed and the files are all fetched as they are.
    const routed = song ? fileIds.filter((fileId) => takesPackage(fileId, song)) : [];
    if (!song || routed.length === 0) return { packages: [], others: fileIds, settled: 0 };
    // Done before the package is queued: `queuePackage` may convert at once, and `reasonToConvert`
    // treats a removed video differently.
    for (const fileId of routed) if (!song.files.some(({ id }) => id === fileId)) ports.markRemoved(fileId);
    const packages = await queuePackage(song);
    // Falls back to the full list, routed videos included, so that a missing package doesn't leave
    // the slides with nothing to play.
    if (packages === null) return { packages: [], others: fileIds, settled: 0 };
    const others = fileIds.filter((fileId) => !routed.includes(fileId));
    // Counts videos, not slides. With two routed videos and a package that is here, `packages` is
    // empty and `settled` is 2.
    return { packages, others, settled: packages.length === 0 ? routed.length : 0 };
  }

  return {
    routedVideos(song, playlistId, references) {
      // Groups the references by file, because a file is either fetched or not for all the slides
      // that name it.
      const named = grouped(references, ({ file_id }) => file_id);
      const routed = [...named].flatMap(([fileId, naming]) => {
        if (!nonEmptyString(fileId)) return [];
        const slides = naming.map((reference) => ports.slideToPlay(playlistId, reference));
        return takesPackage(fileId, song, slides) ? [fileId] : [];
      });
      return new Set(routed);
    },
    queuePackage,
    async requeue(fileIds) {
      const variants = new Map(fileIds.map((fileId) => [fileId, videoVariantOf(files.getById(fileId))]));
      // Variants are compared by their JSON text, as two equal objects would be different keys.
      // Files without a video variant share the key `null` and are fetched as they are.
      const byVariant = grouped(fileIds, (fileId) => JSON.stringify(variants.get(fileId) ?? null));
      // Asks the store once per variant, side by side. If one question is rejected, `requeue`
      // rejects before anything has been routed.
      const asked = await Promise.all(
        [...byVariant.values()].map(async (ofVariant) => {
          const variant = variants.get(ofVariant[0] ?? '');
          return { ofVariant, song: variant ? await fetchVariant(variant.productId, variant.variantId) : null };
        }),
      );
      const routes = [];
      // One variant after the other, since routing can convert slides and delete files.
      for (const { ofVariant, song } of asked) routes.push(await routeVariant(song, ofVariant));
      const others = routes.flatMap((route) => route.others);
      const packages = routes.flatMap((route) => route.packages);
      const settled = routes.reduce((count, route) => count + route.settled, 0);
      // `requeueFiles` isn't called with an empty list; zero counts take its place.
      const { queuedCount, queuedFileIds } = others.length > 0 ? ports.requeueFiles(others) : NOTHING;
      return {
        queuedCount: queuedCount + packages.length + settled,
        queuedFileIds: [...queuedFileIds, ...packages],
      };
    },
    async requestUpdate(slideId) {
      const slide = playlists.getSlide(slideId);
      const row = slide && projectSlide(slide);
      const file = slide?.primaryFileId ? files.getById(slide.primaryFileId) : null;
      // Turned away before anything is marked, so these refusals have nothing to undo.
      if (!row || !songCanReplace(row) || !playsVideo(row) || !file?.variantId) return false;
      // Marked before the package is queued: if that is here already, the conversion runs inside
      // `queuePackage` and needs the mark to get past the trim.
      playlists.setSongUpgradeRequested(slideId, nowSec());
      try {
        const song = await fetchVariant(file.productId, file.variantId);
        // An empty list is a success too, as the package is then here. A null song or a null
        // answer falls through to the undoing below.
        if (song && (await queuePackage(song)) !== null) return true;
      } catch (failure) {
        log.warn('playlists.video-to-song.failed', { slideId, reason: reasonOf(failure) });
      }
      // A mark left behind would let a later landing drop the trim, after the operator was told
      // that the update failed.
      playlists.setSongUpgradeRequested(slideId, null);
      log.event('playlists.video-to-song.update-not-reached', { slideId });
      return false;
    },
    onFileComplete: convertLanded,
    settle: () => inTurns(files.getLandedSongs(), ({ fileId }) => convertQuietly(fileId)),
  };
}

/**
 * Declared below its use, which works because it is read when `requeue` runs, long after the
 * module has loaded.
 */
const NOTHING: RequeuedFiles = { queuedCount: 0, queuedFileIds: [] };
