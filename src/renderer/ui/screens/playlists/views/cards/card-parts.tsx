import type { ReactNode } from 'react';
import type { FactPill } from '../../../../../../shared/playlists/editor/song-card';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { Spell, useSpell } from '../../../../window/spelling/spelling';

/** One row of a card: what the room sees or hears, its words, and the facts about it. */
export function SlideSection({
  picture,
  identity,
  pills,
  percent = null,
  missing = false,
  isSound = false,
}: {
  readonly picture: ReactNode;
  readonly identity: ReactNode;
  readonly pills: readonly FactPill[];
  /** How far its download has got. */
  readonly percent?: number | null;
  readonly missing?: boolean;
  /** Without a picture for the room. */
  readonly isSound?: boolean;
}) {
  const spell = useSpell();
  const look = ['qx-slide-section', isSound && 'qx-slide-sound', missing && 'qx-missing'].filter(Boolean).join(' ');
  return (
    <div className={look}>
      {picture}
      <div className="qx-slide-identity">{identity}</div>
      <div className="qx-facts">
        {pills.map(({ icon, text, warning, className }) => (
          <span key={text} className={warning ? 'qx-tone-warning' : className}>
            {icon && <Icon name={icon} />}
            {spell(text)}
          </span>
        ))}
      </div>
      {percent !== null && <ProgressBar percent={Math.round(percent)} label={spell('Downloading')} />}
    </div>
  );
}

/** A card's words: its title, and what there is to say of it. */
export function SlideWordsColumn({
  title,
  lines = [],
  issue,
  percent = null,
}: {
  readonly title: ReactNode;
  readonly lines?: readonly ReactNode[];
  readonly issue?: string | null;
  /** How far its download has got: what that mends is no issue any more. */
  readonly percent?: number | null;
}) {
  return (
    <div className="qx-row-words">
      <div>{title}</div>
      {lines.map((line, index) => line && <div key={LINE_KEYS[index]}>{line}</div>)}
      {issue && percent === null && (
        <div className="qx-tone-warning">
          <Spell>{issue}</Spell>
        </div>
      )}
      {!issue && percent !== null && <DownloadLine percent={percent} />}
    </div>
  );
}

function DownloadLine({ percent }: { readonly percent: number }) {
  const isPaused = useDownloadQueue(({ paused }) => paused);
  return (
    <div>
      <Spell>{isPaused ? 'Download paused ·' : 'Downloading…'}</Spell> {Math.round(percent)}%
    </div>
  );
}

const LINE_KEYS = ['second', 'third'];

/** The little picture that closes a card's row. */
export const SlideTile = ({ src }: { readonly src: string }) => (
  <img className="qx-slide-tile" src={src} alt="" decoding="async" draggable={false} />
);

export const CARD_LOADING = 'Loading…';

/** An included playlist's slide whose picture is still on its way. */
export function PosterLoading() {
  const spell = useSpell();
  return <span className="qx-spinner" role="status" aria-label={spell(CARD_LOADING)} />;
}
