/*
 * Lays a song over a slide that is already prepared as a stored one. The content leads to the
 * package on this computer, and the package with the arrangement to the length and the backdrop.
 * Content and package may each be null, and the fields that depend on them then fall back, so a
 * slide is returned either way.
 */
import type { PlayableSlide, PreparedSlide, PreparedSong } from '../../../../shared/playback/prepared-slide';
import { lyricDisplayOf } from '../../../../shared/songs/lyrics/lyric-display';
import { plan } from '../../../../shared/songs/plan/song-plan';
import type { SongSlideContent } from '../../../../shared/songs/slide/song-slot';
import { playbackRateOf } from '../../../../shared/timing/key-tempo';
import { bool } from '../../../../shared/values/json';
import { namedMedia } from '../files';
import { songBackdropOf } from '../stored/backdrop';
import type { Preparation } from '../stored/slide-input';

/** The stored slide as its song: one whose slot doesn't read, or whose song isn't here, stays a song without a download. */
export function prepareSongSlide(
  stored: PreparedSlide,
  content: SongSlideContent | null,
  customTitle: string | null,
  given: Preparation,
): PlayableSlide {
  // The source is shared by one load, so slides of the same package open it once.
  const toPlay = content && given.songFor(content);
  const download = toPlay?.download ?? null;
  // A length of 0 stands for nothing to play, and fileDurationSeconds below turns it into null.
  const durationSec =
    content && download ? plan(download.song, content.arrangement.items, download.recordingEndSec).durationSec : 0;
  // A backdrop whose file isn't found still gets an address, only without title or picture.
  const media = (fileId: string) => namedMedia(fileId, given.fileOf(fileId));

  const song: PreparedSong = {
    content,
    download,
    durationSec,
    credits: { logoImage: given.creditsLogo, licenceLine: given.licenceLine },
    display: content ? lyricDisplayOf(content.lyrics, given.lyrics) : given.lyrics,
    lyricSpelling: given.lyricSpelling,
    plays: { songDownloads: given.songDownloads },
    padUrl: null,
    padKey: null,
    padLevel: 1,
  };

  // The spread keeps what belongs to the slide's place, such as id, index and transition. Fields
  // about a file have to be set again below, or those of the stored row would show through.
  return {
    ...stored,
    slideType: 'song',
    groupBackground: null,
    title: customTitle ?? download?.song.title ?? 'Untitled',

    fileId: download?.fileId ?? null,
    accessType: toPlay?.file.accessType ?? null,
    productId: toPlay?.file.productId ?? null,
    stock: false,
    mediaUrl: null,
    thumbnailUrl: null,
    mediaType: 'stems',
    extension: null,
    resolution: null,

    startTime: 0,
    endTime: null,
    playbackRate: playbackRateOf(content?.tempoPercent ?? 0),
    loop: false,
    loopCrossfade: 0,
    frameDuration: null,
    holdUntilAdvanced: false,

    volume: 1,
    keyOffset: content?.keyOffset ?? 0,
    musicKey: download?.song.key ?? null,
    splitTrack: false,
    vocalGated: false,
    audioBackground: null,

    backgroundColor: null,
    audioBackdrop: content && download && songBackdropOf(content, download.song, media),
    textContent: null,
    // The song's own credits name the licence.
    ccliOverlayText: null,

    serveId: toPlay?.file.serveId ?? null,
    reportPlayback: bool(toPlay?.file.reportPlayback),
    fileDurationSeconds: durationSec || null,
    reportTitle: download?.song.title ?? null,
    song,
  };
}
