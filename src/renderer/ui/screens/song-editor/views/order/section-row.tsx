/*
 * Draws the two lines of words that rows share in the sections list and in the order. A section's
 * words are a button that shows it in the preview, while a pad's are plain text with nothing to
 * show.
 */
import { Spell, useLyricSpelling, useSpell } from '../../../../window/spelling/spelling';
import { TALK_PAD } from '../../copy';
import type { SectionWords } from '../../facts/order/section-rows';

/** A section's name over its first words, which show it in the preview. */
export function SectionButton({
  section: { label, firstLine },
  onShow,
}: {
  readonly section: SectionWords;
  /**
   * The caller decides what is picked, since the same section may be shown on its own or at a
   * place in the order.
   */
  readonly onShow: () => void;
}) {
  const spell = useSpell();
  // First words go through the lyric spelling and the interface's own words through spell. Only a
  // null first line reads as 'Instrumental'; an empty one is passed on as it is.
  const sing = useLyricSpelling();
  return (
    <button type="button" className="qx-row-words" aria-label={`${spell('Show')} ${label}`} onClick={onShow}>
      <div className="qx-line">{label}</div>
      <div className="qx-line">{firstLine === null ? <Spell>Instrumental</Spell> : sing(firstLine)}</div>
    </button>
  );
}

export function PadWords({ detail }: { readonly detail: string }) {
  return (
    <span className="qx-row-words">
      <div className="qx-line">
        <Spell>{TALK_PAD}</Spell>
      </div>
      <div className="qx-line">
        <Spell>{detail}</Spell>
      </div>
    </span>
  );
}
