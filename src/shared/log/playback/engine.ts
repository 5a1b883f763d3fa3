/*
 * Describes what the playback engine writes to the log: audio routing, beds, crossfades, layers,
 * loops, pads and songs. Shapes that recur are declared once below and joined to an entry with &,
 * which keeps the facts flat on the line instead of nesting them. Backdrop lines carry either a
 * slideId or a groupId, so a reader must look at which key is there. FieldEvents extends the
 * interface, and its build checks reach these shared shapes as well.
 */
import type { FieldFacts, NoFacts } from '../facts';

/** The windows' playback engine. */
export interface EngineEvents {
  'engine.audio-backdrop.artwork-failed': { slideId: string };
  'engine.audio-backdrop.image-failed': BackdropFacts;
  'engine.audio-backdrop.landed': { slideId: string };
  'engine.audio-backdrop.play-rejected': BackdropFacts & { reason: string };
  'engine.audio-device.back': NoFacts;
  'engine.audio-device.lost': NoFacts;
  'engine.audio-graph.failed': FieldFacts;
  'engine.audio-backdrop.video-failed': BackdropFacts & { code: number | null };
  'engine.audio-routing.changed': {
    /**
     * Fixed words, so a new layout has to be added here before it can be logged.
     */
    layout: 'interface' | 'split' | 'standard';
    outputs: number;
    main: readonly number[];
    mainMono: boolean;
    mainMoved: boolean;
    songMain: readonly number[];
    songMainMono: boolean;
    /**
     * Null and an empty list are different values: null says there is no monitor, and a reader
     * that takes its length must check for null first.
     */
    monitor: readonly number[] | null;
    /**
     * The keys are open, so a group without a send is simply missing. Do not read a missing key as
     * 0, which is a value the type allows.
     */
    sends: Readonly<Record<string, number>>;
    vocals: number | null;
    splitTrackAsRecorded: boolean;
  };
  'engine.audio-routing.main-unreachable': { outputs: number };
  'engine.audio-routing.monitor-suppressed': {
    outputs: number;
    /**
     * 'engine.audio-routing.send-dropped' has its own list: 'unreachable' is in both, but the
     * overlap words differ, since a send can clash with the monitor and the monitor with the main
     * outputs or the band.
     */
    reason: 'overlapsBand' | 'overlapsMain' | 'unreachable';
  };
  'engine.audio-routing.outputs-not-opened': { outputs: number; reason: string };
  'engine.audio-routing.send-dropped': { outputs: number; group: string; reason: 'overlapsMonitor' | 'unreachable' };
  'engine.audio-routing.song-main-unreachable': { outputs: number };
  'engine.bed.all-tracks-failed': { groupId: string | null; tracks: number };
  'engine.bed.audio-context': {
    state: 'closed' | 'interrupted' | 'running' | 'suspended';
    sampleRate: number;
    /**
     * Web Audio gives a context's base latency in seconds, while 'engine.song.key-shift-starved'
     * has a key in milliseconds. A latency of 0.005 seconds is 5 there.
     */
    baseLatency: number;
  };
  'engine.bed.device-change': {
    reason: 'devicechange' | 'session-start';
    /**
     * May be null here, while the routing lines require a number for outputs. Null is an unknown
     * count, not a machine without outputs.
     */
    outputCount: number | null;
    /**
     * Tells only whether there is a label; the label itself does not go into the log.
     */
    labelAvailable: boolean;
  };
  'engine.bed.fade-scheduled': {
    groupId: string | null;
    direction: string;
    target: number;
    /**
     * In seconds, like delaySeconds. A caller that holds milliseconds must divide first: 250
     * becomes 0.25, and the compiler cannot notice if it does not.
     */
    seconds: number;
    delaySeconds: number;
  };
  'engine.bed.graph-failed': FieldFacts;
  'engine.bed.health': FieldFacts;
  'engine.bed.no-downloaded-tracks': { groupId: string | null };
  'engine.bed.play': {
    /**
     * Together with networkState and bufferedAheadSec it pictures the element when it was asked to
     * play, which helps to tell a slow start from a missing source. Both states are the media
     * element's own numbers.
     */
    readyState: number;
    networkState: number;
    bufferedAheadSec: number | null;
    warmed: boolean;
    groupId: string | null;
    /**
     * Fixed words, while the reason of 'engine.bed.play-rejected' is free text. The two cannot be
     * compared although they share a key.
     */
    reason: 'entry' | 'resume' | 'seam';
  };
  'engine.bed.play-rejected': { groupId: string | null; reason: string };
  'engine.bed.report-dropped': { groupId: string };
  'engine.bed.seam-gap': { groupId: string | null } & SeamFacts;
  'engine.bed.track-failed': { groupId: string | null; trackId: string | null };
  'engine.bed.track-now': {
    groupId: string | null;
    reason: string;
    id: string | null;
    index: number;
    queueLength: number;
    /**
     * A media element's duration is NaN until its metadata is read, and JSON.stringify writes NaN
     * as null. A reader of the log must expect null here in any case.
     */
    durationSec: number | null;
    level: number;
    secondsToSeam: number | null;
  };
  'engine.bed.tracks-appended': { groupId: string; offered: number; added: number };
  'engine.bed.unmounted': { reason: string; groupId: string | null; track: string | null };
  'engine.crossfade.cancelled': { abandoned: string };
  'engine.crossfade.finished-early': { target: string };
  'engine.crossfade.held': { running: string | undefined; held: string };
  'engine.crossfade.incoming-start-failed': { slideId: string; occupancyId: string; message: string };
  'engine.crossfade.queued': FieldFacts;
  'engine.crossfade.refired': FieldFacts;
  'engine.crossfade.released': { to: string };
  'engine.frames.unavailable': FieldFacts;
  'engine.group-background.image-failed': BackdropFacts;
  'engine.group-background.play-rejected': BackdropFacts & { reason: string };
  'engine.group-background.video-failed': BackdropFacts & { code: number | null };
  'engine.identify-tone.played': { output: number; outputs: number };
  'engine.identify-tone.unavailable': { output: number; outputs: number; reason?: string };
  'engine.image.load-failed': { slideId: string; fit: 'contain' | 'cover' | 'fill' };
  'engine.layer.background-prepare-failed': { groupId: string | null; reason: string };
  'engine.layer.background-unavailable': { groupId: string };
  'engine.layer.exit-called-back': { groupId: string };
  'engine.layer.mounted': { groupId: string };
  'engine.layer.parked': { groupId: string };
  'engine.layer.swap-cancelled': { groupId: string };
  'engine.layer.torn-down': { groupId: string; reason: string };
  'engine.load.cancelled-crossfade': { loading: string; abandoned: string };
  'engine.loop.crossfade-failed': FieldFacts;
  'engine.loop.health-ok': LoopHealthLine;
  'engine.loop.health-paused': LoopHealthLine;
  'engine.loop.health-stall': LoopHealthLine;
  'engine.media.autoplay-refused': { slideId: string; reason: string };
  'engine.media.error': { message: string; occupancyId: string; slideId: string } & Partial<MediaFailure>;
  'engine.pad.graph-failed': FieldFacts;
  'engine.pad.load-failed': { slideId: string; musicKey: string | null };
  'engine.pad.play-rejected': { slideId: string; reason: string };
  'engine.pause-fade.start': { seconds: number; elements: number };
  'engine.pitch.failed': { reason: string };
  'engine.pitch.node-failed': { reason: string };
  'engine.pitch.processor-failed': { reason: string };
  'engine.player.unregistered': {
    kind: 'audio' | 'color' | 'image' | 'music' | 'slideshow' | 'song' | 'video';
    slideId: string;
    /**
     * The pair of slideId and occupancyId also stands on 'engine.media.error' and
     * 'engine.crossfade.incoming-start-failed', so those lines can be matched on both ids and not
     * on the slide alone.
     */
    occupancyId: string;
  };
  'engine.preload.discarded': { had: string; wanted: string };
  'engine.preload.failed': { slideId: string; reason: string };
  'engine.song.cue-sounds-unread': { songId: string; files: string };
  'engine.song.cues-left': { songId: string | null; left: boolean };
  'engine.song.cues-unplannable': { songId: string; reason: string };
  'engine.song.deck-error': { songId: string | null; reason: string; asks: string };
  'engine.song.deck-failed': { songId: string | null; reason: string };
  'engine.song.key-shift-starved': {
    pitchScale: number;
    fed: number;
    retrieved: number;
    trimming: number;
    sampleRate: number;
    channels: number;
    outputs: number;
    baseLatencyMs: number;
    /**
     * May be null here, but is required on 'engine.song.loaded'. Matching by it can miss a line,
     * so fall back on the order in the log.
     */
    songId: string | null;
    keyOffset: number;
    tempoPercent: number;
  };
  'engine.song.key-shift-unavailable': { songId: string | null; reason: string };
  'engine.song.laid-out': { songId: string; channels: number | null };
  'engine.song.layout-deferred': { songId: string };
  'engine.song.layout-failed': { songId: string; reason: string };
  'engine.song.load-failed': { slideId: string; songId: string; reason: string };
  'engine.song.loaded': {
    songId: string;
    /**
     * The words are 'full' and 'simple' here, but 'full' and 'light' in
     * 'songs.downloads.converted'. They are separate lists, and a value from one does not always
     * fit the other.
     */
    mix: 'full' | 'simple';
    files: number;
    sampleRate: number;
    durationSec: number;
  };
  'engine.song.mix': { playing: boolean; songId: string | null; mix: 'full' | 'simple'; changes: readonly string[] };
  'engine.song.mix-not-opened': { slideId: string; mix: 'full' | 'simple'; reason: string };
  'engine.song.pad-unreadable': { songId: string | null; reason: string };
  'engine.song.playing': { songId: string; fromSec: number };
  'engine.song.read-failed': { songId: string; file: string; reason: string };
  'engine.song.routing-unavailable': { songId: string; channels: number };
  'engine.song.starved': { songId: string | null; atSec: number };
  'engine.song.swell-unread': { songId: string | null; reason: string };
}

/** Whose picture or film it is: a slide's, or a slideshow's. */
export type BackdropFacts = { slideId: string } | { groupId: string | null };

/** Whether a loop still turns. */
export type LoopHealthLine = {
  /** How it comes round. */
  path: 'seamless' | 'crossfade' | 'none';
  /**
   * Has to stay in a type alias. An interface gets no implicit index signature, so it would not
   * fit the record of FieldValue that names.ts asks for, and the health lines would fail the
   * build.
   */
  currentTime: number;
  /**
   * A loop's currentTime falls back at each turn: in a loop of 10 seconds, going from 9.5 to 0.5
   * is one second forward, not nine back. Two readings of currentTime alone therefore cannot show
   * that it moves.
   */
  advanced: number;
  paused: boolean;
  ended: boolean;
  /**
   * The key is either missing or 'operator'. The verdict itself (ok, paused or stall) is in the
   * name of the line and not among its facts.
   */
  reason?: 'operator';
  recovering?: boolean;
};

/** How one track of a bed gave way to the next. */
export type SeamFacts = {
  /**
   * These keys lie beside groupId on 'engine.bed.seam-gap', because the two shapes are
   * intersected. A key added here must not reuse that name with another type.
   */
  fadeSeconds: number;
  /**
   * Null is no measurement, and 0 is a measured one. The types do not tie it to waitedFor, so read
   * both: a null beside 'playing' still compiles.
   */
  playToPlayingMs: number | null;
  waitedFor: 'aborted' | 'playing' | 'pending';
  outgoingEndedBeforeIncomingPlaying: boolean;
  worstTickGapMs: number;
  /**
   * Taken with outgoingDuration it tells how much of the old track was left: 178.5 of 180 leaves
   * 1.5 seconds, too little to cover a fade of 4. Either may be null, so check both before
   * subtracting.
   */
  outgoingCurrentTime: number | null;
  outgoingDuration: number | null;
  /**
   * A second reading of the same pair, under its own keys so that the first is not overwritten.
   * Comparing the two shows how far the old track moved in between.
   */
  outgoingCurrentTimeAtSettle: number | null;
  outgoingDurationAtSettle: number | null;
};

/** What a media element says of its own failure. */
export type MediaFailure = {
  /**
   * Null leaves room for an element that reports no error. 'engine.media.error' takes this shape
   * through Partial, so there the key may also be missing, and a reader has to allow for both.
   */
  mediaErrorCode: number | null;
  mediaErrorMessage: string | null;
  networkState: number;
  readyState: number;
};
