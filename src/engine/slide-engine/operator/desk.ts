import type { AudioRouting } from '../../bus/routing/audio-routing';
import type { GroupLayerPlayer, PlayerAbilities, SlidePlayer } from '../../players/protocol';
import type { PersistentLayer } from '../../stack/persistent-layer';
import type { Crossfades } from '../crossfades';
import type { StageState } from '../stage-state';
import type { UpcomingPlayers } from '../upcoming-players';

/**
 * What the operator changes while slides play. It reaches both slides of a crossfade, since the congregation hears both;
 * a slide that is shown later brings its own settings along.
 */
export interface Desk
  extends Pick<
    PlayerAbilities,
    | 'setLoopArmed'
    | 'setSplitTrackVolumes'
    | 'setTalkPadLevel'
    | 'setPlaybackRate'
    | 'setLyricKey'
    | 'setRateTrim'
    | 'backdropLanded'
  > {
  /** The key and the tempo of what is heard. */
  applyKeyTempo(keyOffset: number, playbackRate: number): void;
  setSpeakers: AudioRouting['setSpeakers'];
  setAudioRigs: AudioRouting['setRigs'];
}

export interface FollowingDesk extends Desk {
  /** The window's sound lies elsewhere now: every player there is follows. */
  followRouting(): void;
}

export interface DeskParts {
  readonly state: StageState;
  readonly routing: AudioRouting;
  readonly layer: PersistentLayer<GroupLayerPlayer>;
  readonly upcoming: UpcomingPlayers;
  readonly crossfades: Pick<Crossfades, 'setTalkPadLevel'>;
  /** Has a player follow the routing. */
  readonly layOutSound: (player: SlidePlayer) => void;
}

export function createDesk({ state, routing, layer, upcoming, crossfades, layOutSound }: DeskParts): FollowingDesk {
  const shown = (): SlidePlayer[] => [state.current, state.incoming].flatMap((staged) => staged?.player ?? []);
  const all = () => [...shown(), ...upcoming.waiting()];

  return {
    setLoopArmed(armed) {
      for (const player of shown()) player.setLoopArmed?.(armed);
    },
    setSplitTrackVolumes(left, right) {
      for (const player of shown()) player.setSplitTrackVolumes?.(left, right);
    },
    setTalkPadLevel(level) {
      for (const player of all()) player.setTalkPadLevel?.(level);
      crossfades.setTalkPadLevel(level);
    },
    applyKeyTempo(keyOffset, playbackRate) {
      for (const player of shown()) player.applyLiveKeyTempo?.(keyOffset, playbackRate);
    },
    setPlaybackRate(rate) {
      for (const player of shown()) player.setPlaybackRate?.(rate);
    },
    setLyricKey(keyOffset) {
      for (const player of shown()) player.setLyricKey?.(keyOffset);
    },
    // A slide that only just begins would begin off speed.
    setRateTrim: (factor) => state.current?.player.setRateTrim?.(factor),
    backdropLanded(fileId) {
      for (const player of all()) player.backdropLanded?.(fileId);
    },
    setSpeakers: routing.setSpeakers,
    setAudioRigs: routing.setRigs,
    followRouting() {
      all().forEach(layOutSound);
      layer.players.forEach(layOutSound);
    },
  };
}
