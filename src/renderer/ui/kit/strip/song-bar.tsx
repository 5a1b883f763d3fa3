/*
 * Puts a song's strip between the time played and the whole length, and offers a button for
 * letting a held pad go. Whatever SongBar doesn't use itself goes on to SongStripBlocks as it
 * came.
 */
import type { ReactNode } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { minutesAndSeconds } from '../preview/audio-mini-player';
import './song-bar.css';
import { SongStripBlocks, type SongStripBlocksProps } from './song-strip-blocks';

export interface SongBarProps extends SongStripBlocksProps {
  readonly elapsedSec: number;
  readonly totalSec: number;
  /** What plays it. */
  readonly buttons?: ReactNode;
}

/** A song across the window's foot: its strip between its times. */
export function SongBar({ elapsedSec, totalSec, buttons, ...strip }: SongBarProps) {
  // SongStripBlocks draws two siblings without a parent of their own, so the `qx-song-strip`
  // around it has to be given here.
  return (
    <div className="qx-editor-bar">
      {buttons}
      <span>{minutesAndSeconds(elapsedSec)}</span>
      <div className="qx-song-strip">
        <SongStripBlocks {...strip} />
      </div>
      <span>{minutesAndSeconds(totalSec)}</span>
    </div>
  );
}

/** Lets the pad go that a song holds on. */
export function ContinueButton({ onContinue }: { readonly onContinue: () => void }) {
  // Only an icon is drawn, so this one word serves as both tooltip and accessible name.
  const name = useSpell()('Continue');
  return (
    <Button variant="success" className="playback-play-btn" title={name} aria-label={name} onClick={onContinue}>
      <Icon name="forward-step" />
    </Button>
  );
}
