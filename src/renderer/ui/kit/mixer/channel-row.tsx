import type { ReactNode } from 'react';
import type { SongLiveChannel } from '../../../../shared/playback/song-on-air';
import type { SlotChannel } from '../../../../shared/songs/slide/song-slot';
import { useSpell } from '../../window/spelling/spelling';
import { RangeSlider } from '../controls/range-slider';
import './mixer.css';

/** All the channels of a mixer, under each other: their names have one width. */
export const Channels = ({ children }: { readonly children?: ReactNode }) => (
  <div className="qx-channels">{children}</div>
);

/** The whole song's level, from 0 to 1. */
export function MasterRow({ level, onLevel }: { readonly level: number; readonly onLevel: (level: number) => void }) {
  const name = useSpell()('Master');
  return (
    <div className="qx-channel">
      <span>{name}</span>
      <Fader name={name} level={level} onLevel={onLevel} />
    </div>
  );
}

export interface ChannelRowProps {
  readonly name: string;
  readonly channel: SlotChannel;
  /** Nobody hears it, wherever its fader stands. */
  readonly silenced: boolean;
  /** Only what has a file of its own can be soloed. */
  readonly solos: boolean;
  /** One of its instruments is soloed. */
  readonly impliedSolo?: boolean;
  /** In the name's place. */
  readonly heading?: ReactNode;
  readonly isStem?: boolean;
  /** Told only what was moved. */
  readonly onChange: (change: SongLiveChannel) => void;
}

export function ChannelRow({
  name,
  channel: { level, muted, soloed },
  silenced,
  solos,
  impliedSolo = false,
  heading,
  isStem = false,
  onChange,
}: ChannelRowProps) {
  const spell = useSpell();
  return (
    <div className={['qx-channel', isStem && 'qx-stem', silenced && 'silenced'].filter(Boolean).join(' ')}>
      {heading ?? <span className="qx-line">{name}</span>}
      <Fader name={name} level={level} onLevel={(moved) => onChange({ level: moved })} />
      <button
        type="button"
        className="qx-chip"
        aria-label={`${spell('Mute')} ${name}`}
        aria-pressed={muted}
        onClick={() => onChange({ muted: !muted })}
      >
        M
      </button>
      {solos && (
        <button
          type="button"
          className={`qx-chip ${impliedSolo ? 'implied' : ''}`.trimEnd()}
          aria-label={`${spell('Solo')} ${name}`}
          aria-pressed={soloed}
          onClick={() => onChange({ soloed: !soloed })}
        >
          S
        </button>
      )}
    </div>
  );
}

function Fader({
  name,
  level,
  onLevel,
}: {
  readonly name: string;
  readonly level: number;
  readonly onLevel: (level: number) => void;
}) {
  const percent = Math.round(level * 100);
  return (
    <RangeSlider
      min={0}
      max={100}
      value={percent}
      aria-label={name}
      aria-valuetext={`${percent}%`}
      onChange={({ currentTarget }) => onLevel(currentTarget.valueAsNumber / 100)}
    />
  );
}
