/*
 * Draws one moment of a song as blocks that can be pressed, with a bar under them and a chip for
 * the pad. The view arrives ready made; all that is added here is the pads that have just gone,
 * which useLeavingPads finds by comparing views. stripPlaces then turns both into the positions
 * that the badge and the bar share. Presses go back out through the callbacks, and what they
 * change comes in again as a new view.
 */
import { Fragment, memo, useCallback, useMemo, useRef } from 'react';
import { missingPadNote } from '../../../../shared/customer-copy/songs';
import type { SongStripView, StripBlock, StripPart } from '../../../../shared/songs/strip/drawn/song-strip';
import type { StripPad } from '../../../../shared/songs/strip/drawn/strip-pads';
import { useSpell } from '../../window/spelling/spelling';
import { showToast } from '../../window/toasts/toasts';
import { useLatest } from '../../window/tools/use-latest';
import { Button } from '../controls/button';
import type { StyleValues } from '../controls/style-values';
import { useLeavingPads } from './leaving-pads';
import { sectionColour } from './section-colour';
import { StripBar } from './strip-bar';
import './strip.css';
import { stripPlaces } from './strip-places';

export interface SongStripBlocksProps {
  readonly view: SongStripView;
  /**
   * Isn't called while the view is locked; the block flashes instead.
   */
  readonly onTapItem: (itemId: string) => void;
  /** Asks for a pad, or lets the one that holds go. Without it, there is none to ask for. */
  readonly onTapPad?: (() => void) | undefined;
  /** The key of a pad that isn't on this computer yet. */
  readonly missingPadKey?: string | null;
  /** To a second of the song's own order; without it, the bar only shows. */
  readonly onSeek?: ((planSec: number) => void) | undefined;
}

/**
 * A song's sections, the bar under them and the chip of its pad: the first two columns of a `qx-song-strip`. Another song
 * needs another `key`.
 */
export function SongStripBlocks({ view, onTapItem, onTapPad, missingPadKey = null, onSeek }: SongStripBlocksProps) {
  // useLeavingPads animates a custom property on this element. The blocks and the bar inherit it,
  // and StripBar reads it from here when pressed, so all of them have to stay inside.
  const track = useRef<HTMLDivElement>(null);
  const spell = useSpell();
  const { blocks, lead, runOut, badge, holding, locked, chip } = view;
  const leaving = useLeavingPads(blocks, track);
  // Needs the leaving pads first: until they have shrunk to nothing they still take up room, and
  // places without them would be off by up to 41 pixels for each.
  const places = useMemo(() => stripPlaces(view, leaving), [view, leaving]);
  // Has to stay the same function from one drawing to the next, or the memo of every SectionBlock
  // would be lost.
  const tap = useTap(locked, onTapItem);
  // The 0 only satisfies the type: without a next place no badge is drawn.
  const badgePlace: StyleValues = { '--at': places.next ?? 0 };

  return (
    <>
      <div className="qx-strip-track" ref={track}>
        <div
          className={`qx-strip-blocks ${holding ? 'holding' : ''}`.trimEnd()}
          role="group"
          aria-label={spell('Song sections')}
        >
          {lead && <StripEdge played={lead.played} type={blocks[0]?.sectionType} title="Vocal lead-in" />}
          {blocks.map(({ itemId, pad, startSec, durationSec, ...block }) => {
            // A pad leaves only where its block has none now, so the two never stand side by side.
            // Neither the pad nor the block's times are handed to SectionBlock, so a change in
            // them alone doesn't draw it again.
            const gone = leaving.get(itemId);
            return (
              <Fragment key={itemId}>
                <SectionBlock itemId={itemId} {...block} locked={locked} onTap={tap} />
                {pad ? <PadBlock pad={pad} onTap={onTapPad} /> : gone && <LeavingPad key="leaving" pad={gone} />}
              </Fragment>
            );
          })}
          {runOut && <StripEdge played={runOut.played} type={blocks.at(-1)?.sectionType} title="Fade-out" />}
        </div>
        {badge && places.next && (
          <span className="qx-strip-badge" style={badgePlace}>
            {badge}
          </span>
        )}
        <StripBar view={view} places={places} track={track} onSeek={onSeek} />
      </div>
      <TalkPadChip lit={chip.lit} onTap={onTapPad} missingPadKey={missingPadKey} />
    </>
  );
}

/** A press that comes too late flashes: what plays next is fixed by then. */
function useTap(locked: boolean, onTapItem: (itemId: string) => void) {
  // Read at the moment of the press, so the callback needs neither value among its dependencies
  // and still never acts on an old lock.
  const latest = useLatest({ locked, onTapItem });
  const flash = useRef<Animation>(null);
  return useCallback(
    (itemId: string, block: HTMLElement) => {
      // One flash at a time, whichever block it is on: a second press after 200 ms ends the first
      // flash and starts a full one.
      flash.current?.cancel();
      flash.current = null;
      // A single keyframe in the middle: the block fades from its own opacity to 0.15 at 250 ms
      // and is back at 500 ms, with nothing to reset.
      if (latest.current.locked) flash.current = block.animate([{ offset: 0.5, opacity: 0.15 }], 500);
      else latest.current.onTapItem(itemId);
    },
    [latest],
  );
}

/** The strip is drawn many times a second, and most of its blocks are as they were. */
const SectionBlock = memo(function SectionBlock({
  itemId,
  sectionType,
  name,
  label,
  share,
  played,
  sounding,
  next,
  locked,
  onTap,
}: Omit<StripBlock, 'pad' | 'startSec' | 'durationSec'> & {
  readonly locked: boolean;
  readonly onTap: (itemId: string, block: HTMLElement) => void;
}) {
  // The sheet can't count letters itself, so the label's length goes along with the sizes.
  const style: StyleValues = { '--share': share, '--played': played, '--letters': label.length };
  // While locked it is `aria-disabled` and not `disabled`: a disabled button gets no click, and
  // the press could not flash. `|| undefined` leaves the attribute out altogether instead of
  // writing "false".
  return (
    <button
      type="button"
      className={`qx-strip-block ${sectionColour(sectionType)} ${next ? 'qx-strip-next' : ''}`.trimEnd()}
      style={style}
      aria-label={name}
      aria-current={sounding || undefined}
      aria-disabled={locked || undefined}
      onClick={({ currentTarget }) => onTap(itemId, currentTarget)}
    >
      <span>{label}</span>
    </button>
  );
});

/**
 * Shared, so that a pad on its way out looks like the one it was.
 */
const padClass = 'qx-strip-block qx-strip-pad';

function PadBlock({ pad, onTap }: { readonly pad: StripPad; readonly onTap: (() => void) | undefined }) {
  const word = useSpell()('Pad');
  return (
    <button
      type="button"
      className={`${padClass} ${pad.state === 'waiting' ? 'qx-strip-next' : ''}`.trimEnd()}
      style={playedStyle(pad)}
      data-pad={pad.state}
      aria-label={word}
      disabled={!onTap}
      onClick={onTap}
    >
      {word}
    </button>
  );
}

function LeavingPad({ pad }: { readonly pad: StripPad }) {
  // A span and not a button, hidden from assistive technology: it is only there to be seen
  // shrinking and can't be pressed.
  return <span className={`${padClass} qx-strip-leaving`} style={playedStyle(pad)} data-pad={pad.state} aria-hidden />;
}

function StripEdge({
  played,
  type = '',
  title,
}: StripPart & { readonly type: string | undefined; readonly title: string }) {
  // An edge takes the colour of the section it adjoins: a lead-in before a verse gets `qx-verse`.
  const spell = useSpell();
  return (
    <span
      className={`qx-strip-edge ${sectionColour(type)}`}
      style={playedStyle({ played })}
      title={spell(title)}
      aria-hidden
    />
  );
}

/**
 * Takes anything with a `played`, so pads and edges fill in the same way.
 */
const playedStyle = ({ played }: StripPart): StyleValues => ({ '--played': played });

/**
 * Skips a drawing only if `onTap` is the same function as before, so the owner of the strip has to
 * keep `onTapPad` stable.
 */
const TalkPadChip = memo(function TalkPadChip({
  lit,
  onTap,
  missingPadKey,
}: {
  readonly lit: boolean;
  readonly onTap: (() => void) | undefined;
  readonly missingPadKey: string | null;
}) {
  const spell = useSpell();
  // Three cases: with a handler, a press asks for the pad; without one but with a key such as D,
  // the chip stays pressable and a toast says which pad is missing; with neither, it is really
  // disabled.
  const missing = !onTap && missingPadKey ? missingPadNote(missingPadKey) : null;
  return (
    <Button
      variant="ghost"
      className="qx-talk-pad"
      aria-label={spell('Talk pad after this section')}
      aria-pressed={lit}
      aria-disabled={missing ? true : undefined}
      title={missing ?? undefined}
      disabled={!onTap && !missing}
      onClick={missing ? () => showToast('info', missing) : onTap}
    >
      {spell('Talk Pad')}
    </Button>
  );
});
