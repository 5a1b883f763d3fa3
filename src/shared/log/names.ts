import type { AuthEvent } from './application/auth';
import type { DatabaseEvent } from './application/database';
import type { DiagnosticsEvent } from './application/diagnostics';
import type { IncludedPlaylistEvent } from './application/included-playlists';
import type { SettingsEvent } from './application/settings';
import type { ShellEvent } from './application/shell';
import type { UpdateEvent } from './application/update';
import type { CloudEvent } from './library/cloud';
import type { DownloadEvent } from './library/downloads';
import type { MyMediaEvent } from './library/my-media';
import type { PlaylistEvent } from './library/playlists';
import type { ServiceMusicEvent } from './library/service-music';
import type { SongEvent } from './library/songs';
import type { StoreEvent } from './library/store';
import type { EngineEvent } from './playback/engine';
import type { MediaEvent } from './playback/media';
import type { PlaybackEvent } from './playback/playback';

/**
 * Every name that a line of the field log may carry. Support finds lines by it, in logs of older versions too: a name that
 * has shipped is never changed, taken away or given to another occurrence.
 *
 * A new one is a line in its area's file: the area, a subject, what happened.
 */
export type FieldEventName =
  | ShellEvent
  | AuthEvent
  | DatabaseEvent
  | IncludedPlaylistEvent
  | SettingsEvent
  | UpdateEvent
  | DiagnosticsEvent
  | PlaybackEvent
  | EngineEvent
  | MediaEvent
  | DownloadEvent
  | StoreEvent
  | PlaylistEvent
  | SongEvent
  | ServiceMusicEvent
  | CloudEvent
  | MyMediaEvent
  | WindowEvent;

/** What a window's console and its media elements say by themselves, and names that shipped before there was a scheme. */
type WindowEvent =
  | 'console.error'
  | 'console.warn'
  | 'media-health'
  | 'uncaught'
  | 'unhandled-rejection'
  | 'Service music preview could not be played'
  | 'Service music preview failed to stream:';
