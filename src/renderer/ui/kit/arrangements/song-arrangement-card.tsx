import type { ReactNode } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { keyAndLengthBadges } from '../file-card/file-badges';
import { FileCard, FilePlayRow } from '../file-card/file-card';

export interface SongArrangementCardProps {
  /** The song package's. */
  readonly fileId: string;
  /** The arrangement's name. */
  readonly title: string;
  /** The key of the recording, and how far the arrangement moves it. */
  readonly songKey: string | null;
  readonly keyOffset: number;
  readonly durationSec: number | null;
  /** It belongs to one playlist, and follows no saved arrangement. */
  readonly playlistOnly?: boolean;
  readonly poster?: ReactNode;
  readonly actions?: ReactNode;
  readonly onPlay?: (() => void) | undefined;
  /** Where another arrangement is chosen. */
  readonly change?: ReactNode;
  readonly className?: string;
}

/** One arrangement of a song: its poster, its key and length, what can be done with it. */
export function SongArrangementCard({
  songKey,
  keyOffset,
  durationSec,
  playlistOnly = false,
  onPlay,
  change,
  ...card
}: SongArrangementCardProps) {
  const spell = useSpell();
  const badges = keyAndLengthBadges(songKey, keyOffset, durationSec);
  const ownBadge = { icon: 'list', value: spell('This playlist only'), accented: true };
  return (
    <FileCard {...card} badges={playlistOnly ? [ownBadge, ...badges] : badges}>
      {onPlay && <FilePlayRow onPlay={onPlay} />}
      {change}
    </FileCard>
  );
}
