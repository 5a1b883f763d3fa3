import type { PushChannel, PushContract } from '../../../shared/ipc';
import type { FieldEventName, FieldEvents, Log } from '../../../shared/log';
import type { CountIn } from '../../../shared/settings/count-in';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createPlaybackDiagnostics } from '../diagnostics/playback-diagnostics';
import { createSessionDriver } from '../drivers/session-driver';
import type { PlaybackFeatures } from '../features/playback-features';
import { createPlaybackSession } from '../session/create-session';
import type { SessionForFeatures } from '../session/ports/features';
import type { SessionPorts } from '../session/ports/session-ports';
import { createFakeTime, type FakeTime } from './fake-time';
import { createFakeWindow, type Told } from './fake-window';
import { noFeatures } from './no-features';
import { film } from './slides';

type PartialFeatures = { readonly [Feature in keyof PlaybackFeatures]?: Partial<PlaybackFeatures[Feature]> };

export interface RigOptions {
  /** A part that is left out does nothing. */
  readonly features?: PartialFeatures | ((session: SessionForFeatures, log: Log, time: FakeTime) => PartialFeatures);
  readonly countIn?: CountIn | (() => CountIn);
  /** The length of each file, as probed and as the window plays it. */
  readonly fileSeconds?: Readonly<Record<string, number>>;
  /** Nobody plays what the session tells, and nobody reports. */
  readonly withoutWindow?: boolean;
  /** How long a message to or from the window is on its way. */
  readonly messageMs?: number;
  /** Is told everything too. */
  readonly alsoPush?: (channel: string, payload: unknown) => void;
}

/** A session on a clock of its own, beside a window that plays what it is told; with all that was told and logged. */
export function createSessionRig(options: RigOptions = {}) {
  const { features = {}, countIn = 'off', fileSeconds = {}, withoutWindow, messageMs, alsoPush } = options;
  const time = createFakeTime();
  const log = createRecordingLog();
  const events: string[] = [];
  const told: Told[] = [];
  let fileReads = 0;
  const noting = {
    ...log,
    event<Name extends FieldEventName>(name: Name, facts: FieldEvents[Name]) {
      if (name === 'playback.timeline.recorded' && 'message' in facts) events.push(String(facts.message));
      log.event(name, facts);
    },
  };
  const window = withoutWindow
    ? null
    : createFakeWindow({ time, fileSeconds, session: () => session, ...(messageMs && { messageMs }) });
  let forFeatures: SessionForFeatures | null = null;

  const ports: SessionPorts = {
    push(channel, ...[payload]) {
      const push = [channel, payload] as unknown as Told;
      told.push(push);
      events.push(channel.replace('playback:', ''));
      window?.take(push);
      alsoPush?.(channel, payload);
    },
    clock: time.clock,
    timers: time.timers,
    log,
    files: {
      getByIds(fileIds) {
        fileReads += 1;
        return fileIds.map((fileId) => ({
          fileId,
          status: fileId in fileSeconds ? 'completed' : 'downloading',
          durationSeconds: fileSeconds[fileId] ?? null,
        }));
      },
    },
    expand: (slides) => slides,
    prepareSingle: ({ fileId, title, mediaUrl, mediaType, fileDurationSeconds }) =>
      film(`single_${fileId}`, { fileId, title: title ?? '', mediaUrl, mediaType, fileDurationSeconds }),
    display: { hasExternalDisplay: () => true, hold: nothing, watch: nothing, release: nothing },
    countIn: () => (typeof countIn === 'function' ? countIn() : countIn),
    driverFor: createSessionDriver,
    diagnosticsFor: (live) => createPlaybackDiagnostics({ log: noting, mediaFacts: NO_FACTS, session: live }),
  };
  const { session, features: made } = createPlaybackSession(ports, (offered) => {
    forFeatures = offered;
    return withFeatures(typeof features === 'function' ? features(offered, log, time) : features);
  });
  return {
    session,
    features: made,
    time,
    log,
    window,
    /** How often files were looked up. */
    fileReads: () => fileReads,
    /** What the session's features may ask of it. */
    forFeatures: () => forFeatures,
    /** What has happened since the last look: pushes by channel, and steps by their line in the log. */
    news: () => events.splice(0),
    note: (event: string) => void events.push(event),
    /** The payloads that went out on a channel. */
    told: <Channel extends PushChannel>(channel: Channel) =>
      told.flatMap(([name, payload]) => (name === channel ? [payload as PushContract[Channel]] : [])),
  };
}

const NO_FACTS = { describe: () => null, headerHex: () => null };
const nothing = () => undefined;

function withFeatures(features: PartialFeatures): PlaybackFeatures {
  return {
    song: { ...noFeatures.song, ...features.song },
    padAtEnd: { ...noFeatures.padAtEnd, ...features.padAtEnd },
    exitBridge: { ...noFeatures.exitBridge, ...features.exitBridge },
    liveEdit: { ...noFeatures.liveEdit, ...features.liveEdit },
    levels: { ...noFeatures.levels, ...features.levels },
    bedTracks: { ...noFeatures.bedTracks, ...features.bedTracks },
    reports: { ...noFeatures.reports, ...features.reports },
  };
}
