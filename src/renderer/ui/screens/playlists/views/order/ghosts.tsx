/*
 * Draws placeholders in one gap of the running order: a plus for the slide being chosen, and a
 * card with progress for each slide whose file is downloading. The caller gives the gap's number,
 * and the places of the picker and of the arriving slides are turned into gap numbers by gapOf to
 * see what belongs here. Both kinds share one frame, which scrolls itself into view when it
 * mounts.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { byFile } from '../../../../window/downloads/queue/selectors';
import { useSpell } from '../../../../window/spelling/spelling';
import { type ArrivingSlide, useArrivingSlides, usePlaylists } from '../../editor';
import { gapOf } from '../../facts/insert-place';
import { SlideWordsColumn } from '../cards/card-parts';

/** What is to come into a gap: slides whose files are being downloaded, or the place for what is being chosen. */
export function GapGuests({ gap }: { readonly gap: number }) {
  const ghosts = useArrivingSlides();
  const slides = usePlaylists((state) => state.slides);
  const place = usePlaylists(({ picker }) => picker?.place ?? null);
  // Gaps are counted from 0, before the first card. With three cards, gap 3 is the one at the end.
  const isAtEnd = gap === runningOrder(slides).cards.length;
  const here = ghosts.filter((ghost) => gapOf(slides, ghost.place) === gap);
  // Once something is on its way, that marks the place.
  const isOpen = place !== null && gapOf(slides, place) === gap && !ghosts.some(isInOrder);
  return (
    <>
      {isOpen && (
        <Guest isAtEnd={isAtEnd} hasOthers={slides.length > 0}>
          <Icon name="plus" />
        </Guest>
      )}
      {here.map((ghost) => (
        <GhostCard key={ghost.fileId} ghost={ghost} isAtEnd={isAtEnd} hasOthers={slides.length > 0} />
      ))}
    </>
  );
}

/**
 * A slide bound for a slideshow takes no place of its own in the order, so its download doesn't
 * close the place that is open for choosing.
 */
const isInOrder = ({ place }: ArrivingSlide): boolean => place.kind !== 'slideshow';

function GhostCard({
  ghost: { fileId, title },
  ...where
}: {
  readonly ghost: ArrivingSlide;
  readonly isAtEnd: boolean;
  readonly hasOthers: boolean;
}) {
  const spell = useSpell();
  // Rounded within the selector: 41.6 and 42.3 both give 42, so small steps yield the same value.
  // A file that isn't in the queue counts as 0.
  const whole = useDownloadQueue((queue) => Math.round(byFile(queue, fileId)?.percent ?? 0));
  return (
    <Guest
      {...where}
      fileId={fileId}
      words={<SlideWordsColumn title={title} lines={[`${spell('Downloading')}… ${whole}%`]} />}
      progress={<ProgressBar percent={whole} label={spell('Downloading')} />}
    >
      <span className="qx-spinner" />
    </Guest>
  );
}

/**
 * The shared frame. Words and progress are left out for the plain plus.
 */
function Guest({
  fileId,
  isAtEnd,
  hasOthers,
  words,
  progress,
  children,
}: {
  readonly fileId?: string;
  readonly isAtEnd: boolean;
  readonly hasOthers: boolean;
  readonly words?: ReactNode;
  readonly progress?: ReactNode;
  readonly children: ReactNode;
}) {
  const element = useRef<HTMLDivElement>(null);
  // It answers a promise, which an effect mustn't.
  useEffect(() => void element.current?.scrollIntoView({ block: 'center', behavior: 'smooth' }), []);
  // No chain when there is nothing to be joined to. At the end it is drawn above the guest,
  // towards the last card; elsewhere below it, towards the next one.
  const chain = hasOthers && (
    <div className="qx-gap">
      <span className="qx-chain qx-chain-dashed" />
    </div>
  );
  return (
    <div ref={element} className="qx-order-card qx-ghost" data-file-id={fileId}>
      {isAtEnd && chain}
      <div className="qx-slide-section">
        <div>
          <div className="qx-poster">{children}</div>
        </div>
        <div className="qx-slide-identity">{words}</div>
        {progress}
      </div>
      {!isAtEnd && chain}
    </div>
  );
}
