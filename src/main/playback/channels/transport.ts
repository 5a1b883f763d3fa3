import type { MediaKey } from '../../../shared/ipc/playback-reports';
import { num } from '../../../shared/values/json';
import { readId } from '../../utils/read-id';
import type { ControlVerb } from '../session/ports/diagnostics';
import { DONE, onAirOnly } from './answers';
import type { PlaybackChannelPorts, PlaybackHandlers } from './ports';

/** One meaning for a button and for a media key, whichever window caught it. */
export type TransportVerbs = Readonly<Record<MediaKey, () => void>>;

type TransportHandlers = Pick<
  PlaybackHandlers,
  | 'play'
  | 'pause'
  | 'next'
  | 'previous'
  | 'goToSlide'
  | 'advance'
  | 'quickCrossfade'
  | 'seek'
  | 'stop'
  | 'fadeOut'
  | 'togglePauseAtEnd'
  | 'togglePadAtEnd'
  | 'getState'
  | 'getSession'
  | 'getOutputWindowState'
  | 'refreshGroupBedTracks'
>;

type Ports = Pick<PlaybackChannelPorts, 'session' | 'output'>;
type TransportPorts = Ports & Pick<PlaybackChannelPorts, 'bedTracks'>;

export function createTransportVerbs(ports: Ports): TransportVerbs {
  const { session } = ports;
  return {
    play: pressed(ports, 'play', session.play),
    // Paused while another program presents on the output's display, the output must not come over it.
    pause() {
      session.logControl('pause');
      session.pause();
    },
    next: pressed(ports, 'next', session.next),
    previous: pressed(ports, 'previous', session.previous),
  };
}

export function createTransport(ports: TransportPorts, verbs: TransportVerbs): TransportHandlers {
  const { session, output, bedTracks } = ports;
  const onAir = onAirOnly(session);
  return {
    play: onAir(verbs.play),
    pause: onAir(verbs.pause),
    next: onAir(verbs.next),
    previous: onAir(verbs.previous),
    goToSlide: onAir(pressed(ports, 'goto', (index: unknown) => session.goToSlideByOperator(readPlace(index)))),
    advance: onAir(pressed(ports, 'advance', session.advance)),
    quickCrossfade: onAir(pressed(ports, 'quick-crossfade', session.quickCrossfade)),
    seek: onAir((slideSec: unknown) => {
      session.logControl('seek');
      session.seek(readPlace(slideSec));
    }),
    stop() {
      session.stop();
      return DONE;
    },
    fadeOut: session.fadeOut,
    togglePauseAtEnd: session.togglePauseAtEnd,
    togglePadAtEnd: session.togglePadAtEnd,
    getState() {
      const state = session.getState();
      return state.isActive ? state : null;
    },
    getSession: session.getSessionDescriptor,
    getOutputWindowState: output.state,
    refreshGroupBedTracks: (groupId) => bedTracks.refresh(readId(groupId)),
  };
}

/** The operator's press: it is logged, and the output comes to the top. */
function pressed<Args extends readonly unknown[]>(
  { session, output }: Ports,
  control: ControlVerb,
  act: (...args: Args) => void,
): (...args: Args) => void {
  return (...args) => {
    session.logControl(control);
    output.raise();
    act(...args);
  };
}

/** Left out, it is the start; one that can't be read is nowhere, and moves nothing. */
function readPlace(place: unknown): number {
  return num(place ?? 0) ?? Number.NaN;
}
