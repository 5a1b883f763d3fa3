/*
 * Draws a song's arrangement from an ArrangementView: as a strip of blocks, as a numbered list, or
 * as short lines that sum up the changes. The strip and the list walk the same rows in order, and
 * one played row may become two list items, the section and the pad after it. The strip passes
 * over the sections left out, while the list strikes them through. Nothing here keeps state or
 * stores anything; the view arrives ready worked out, and the components only choose words,
 * classes and keys.
 */
import { SONG_EDITOR_COPY } from '../../../../../../shared/customer-copy/songs';
import type { OrderNote } from '../../../../../../shared/songs/arrangement/order-summary';
import { mixChangeWords } from '../../../../../../shared/songs/mix/mixer/mix-changes';
import { durationWords } from '../../../../../../shared/words/duration-words';
import { Icon } from '../../../../kit/controls/icon';
import type { StyleValues } from '../../../../kit/controls/style-values';
import { sectionColour } from '../../../../kit/strip/section-colour';
import '../../../../kit/strip/strip.css';
import { Spell, useLyricSpelling, useSpell } from '../../../../window/spelling/spelling';
import type { ArrangementRow, ArrangementView, PlayedRow } from '../../facts/arrangement-view';
import './arrangement-parts.css';

/**
 * Written as a type guard so that filter and the early return below narrow a row to PlayedRow;
 * fields such as itemId and padAfter are read only after that.
 */
const isPlayed = (row: ArrangementRow): row is PlayedRow => row.kind === 'played';

/** The order as it is played, from left to right. */
export function ArrangementStrip({ rows }: Pick<ArrangementView, 'rows'>) {
  const spell = useSpell();
  return (
    <ul className="qx-strip-blocks qx-arrangement-strip" aria-label={spell('Song sections')}>
      {rows.filter(isPlayed).flatMap(({ itemId, label, shortLabel, type, share, note, padAfter }) => {
        // Custom properties hand the numbers to the stylesheet: a short label of two characters,
        // for instance, gives --letters the value 2.
        const style: StyleValues = { '--share': share, '--played': 1, '--letters': shortLabel.length };
        // Without a note the template ends in a space, which trimEnd takes off.
        const look = `qx-strip-block ${sectionColour(type)} ${note ? 'qx-strip-next' : ''}`.trimEnd();
        // flatMap flattens this pair into one run of items. When no pad follows, the second entry
        // is a falsy value that React draws as nothing. The pad's key adds a suffix to the itemId,
        // so it can't clash with its own section.
        return [
          <li key={itemId} className={look} style={style} aria-label={label}>
            <span>{shortLabel}</span>
          </li>,
          padAfter && (
            <li key={`${itemId} pad`} className="qx-strip-block qx-strip-pad" data-pad="planned">
              <Spell>Pad</Spell>
            </li>
          ),
        ];
      })}
    </ul>
  );
}

/** The same as a list, with what it leaves out. */
export function ArrangementOrder({ rows }: Pick<ArrangementView, 'rows'>) {
  // Sung words have a spelling hook of their own, so the first line of a section goes through this
  // one and the labels around it through Spell.
  const sing = useLyricSpelling();
  return (
    <ol className="qx-running-order">
      {rows.flatMap((row) => {
        // A section left out has no place in the order, so it is keyed by its sectionId. The empty
        // spans stand where the number and the duration would be: each kind of item has five
        // children, and dropping one would shift the rest.
        if (!isPlayed(row)) {
          return [
            <li key={`without ${row.sectionId}`}>
              <span />
              <i className={`qx-section-bar ${sectionColour(row.type)}`} />
              <s>{row.label}</s>
              <span className="qx-line">
                <Spell>left out</Spell>
              </span>
              <span />
            </li>,
          ];
        }
        // A note about the order takes the place of the first line, and a section with neither
        // reads as Instrumental. A length of 0 seconds is shown as two dashes.
        const { itemId, number, type, label, note, firstLine, seconds, padAfter } = row;
        return [
          <li key={itemId}>
            <span>{number}</span>
            <i className={`qx-section-bar ${sectionColour(type)}`} />
            <b>{label}</b>
            <span className="qx-line">
              {note ? <Note note={note} /> : firstLine ? sing(firstLine) : <Spell>Instrumental</Spell>}
            </span>
            <span>{seconds > 0 ? durationWords(seconds) : '--'}</span>
          </li>,
          padAfter && (
            <li key={`${itemId} pad`}>
              <span />
              <i className="qx-section-bar qx-pad" />
              <b>
                <Spell>Pad</Spell>
              </b>
              <span className="qx-line">
                <Spell>{SONG_EDITOR_COPY.padHeld}</Spell>
              </span>
              <span />
            </li>
          ),
        ];
      })}
    </ol>
  );
}

/** The other section's name stands as it is. */
function Note({ note }: { readonly note: OrderNote }) {
  // The two kinds without another section to name are settled first; whatever is left must carry a
  // label.
  if (note.kind === 'extra') return <Spell>extra</Spell>;
  if (note.kind === 'moved') return <Spell>moved here</Spell>;
  return (
    <>
      <Spell>instead of</Spell> {note.label}
    </>
  );
}

/**
 * Sums up the order, the mix and the length, one line each. A null order line, an empty list of
 * mix changes (which joins to an empty string) and a null length are all falsy, so the filter
 * drops them. For the length, the sign of the difference picks the word and Math.abs keeps it out
 * of the duration: -15 becomes the words for 15 seconds and "shorter".
 */
export function ChangeLines({ view: { orderLine, mixChanges, length } }: { readonly view: ArrangementView }) {
  const spell = useSpell();
  const lines = [
    { icon: 'list-ol', text: orderLine },
    { icon: 'sliders', text: mixChanges.map((change) => mixChangeWords(change, spell)).join(' · ') },
    {
      icon: 'stopwatch',
      text:
        length &&
        `${durationWords(length.seconds)} · ${durationWords(Math.abs(length.difference))} ${spell(length.difference < 0 ? 'shorter' : 'longer')}`,
    },
  ].filter(({ text }) => text);
  // Nothing has changed, so not even an empty list is drawn.
  if (lines.length === 0) return null;
  return (
    <ul className="qx-change-lines">
      {lines.map(({ icon, text }) => (
        <li key={icon}>
          <Icon name={icon} />
          <span>{text}</span>
        </li>
      ))}
    </ul>
  );
}
