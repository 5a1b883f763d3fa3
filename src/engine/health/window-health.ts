import type { FieldFacts, Log } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { createWindowVitals, type WindowVitals } from './window-vitals';

/** Whoever plays media in a window, for as long as it does. */
export interface HealthParticipant {
  readonly log: Pick<Log, 'event'>;
  readonly host: { readonly role: 'controller' | 'output'; readonly muted: boolean; readonly staticPreview: boolean };
  /** Its own facts for each line. */
  contribute?(): FieldFacts;
}

export interface HealthSeat {
  stop(): void;
}

const HEARTBEAT_MS = 60_000;
/** A projector that wakes up changes the devices several times; the first reading is the closest to what happened. */
const DEVICE_LINES_APART_MS = 2000;

/**
 * Tells, once a minute, whether the window was starved while it sounded the service, and each change of the outputs
 * under it. However many take a seat, a window has one watch and writes one line; nothing is watched without a seat.
 */
export function createWindowHealth(vitals: WindowVitals): (participant: HealthParticipant) => HealthSeat {
  const participants = new Set<HealthParticipant>();
  let deviceLineAt = Number.NEGATIVE_INFINITY;
  let close: (() => void) | null = null;

  /** The window whose media nobody hears has nothing to tell. */
  const sounding = () => [...participants].find(({ host }) => hostsPlaybackMedia(host));

  async function recordDevices(reason: 'session-start' | 'devicechange') {
    const log = sounding()?.log;
    if (!log || vitals.now() - deviceLineAt < DEVICE_LINES_APART_MS) return;
    deviceLineAt = vitals.now();
    const devices = await vitals.devices.enumerateDevices().catch(() => null);
    const outputs = devices?.filter(({ kind }) => kind === 'audiooutput');
    log.event('engine.bed.device-change', {
      reason,
      outputCount: outputs?.length ?? null,
      // A device is told by its name, so without one no rig applies. The name itself stays out of the log.
      labelAvailable: outputs?.some(({ deviceId, label }) => deviceId === 'default' && label !== '') ?? false,
    });
  }

  function open(): () => void {
    let heartbeatAt = vitals.now();
    let worstFrameGapMs = 0;
    let longtaskCount = 0;
    let longtaskMaxMs = 0;

    function beat() {
      const now = vitals.now();
      const heap = vitals.heapBytes();
      const visibility = vitals.visibility();
      sounding()?.log.event('engine.bed.health', {
        sinceMs: Math.round(now - heartbeatAt),
        worstFrameGapMs: Math.round(worstFrameGapMs),
        longtaskCount,
        longtaskMaxMs: Math.round(longtaskMaxMs),
        heapMb: heap === null ? null : Math.round(heap / 2 ** 20),
        hidden: visibility === 'hidden',
        visibility,
        ...Object.assign({}, ...[...participants].map(({ contribute }) => attempt(() => contribute?.(), undefined))),
      });
      heartbeatAt = now;
      worstFrameGapMs = 0;
      longtaskCount = 0;
      longtaskMaxMs = 0;
    }

    const onDeviceChange = () => void recordDevices('devicechange');
    vitals.devices.addEventListener('devicechange', onDeviceChange);
    const watches = [
      () => vitals.devices.removeEventListener('devicechange', onDeviceChange),
      vitals.every(HEARTBEAT_MS, beat),
      vitals.watchFrames((gapMs) => {
        if (gapMs > worstFrameGapMs) worstFrameGapMs = gapMs;
      }),
      vitals.watchLongTasks((durationMs) => {
        longtaskCount += 1;
        longtaskMaxMs = Math.max(longtaskMaxMs, durationMs);
      }),
    ];
    void recordDevices('session-start');
    return () => {
      for (const stop of watches) stop();
    };
  }

  return (participant) => {
    participants.add(participant);
    close ??= open();
    return {
      stop() {
        participants.delete(participant);
        if (participants.size > 0) return;
        close?.();
        close = null;
      },
    };
  };
}

let windowHealth: ReturnType<typeof createWindowHealth> | undefined;

/** Takes a seat in this window's health watch. */
export function startSessionHealth(participant: HealthParticipant): HealthSeat {
  windowHealth ??= createWindowHealth(createWindowVitals());
  return windowHealth(participant);
}

function hostsPlaybackMedia({ role, muted, staticPreview }: HealthParticipant['host']): boolean {
  return role === 'output' || !(muted || staticPreview);
}
