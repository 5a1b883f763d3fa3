/*
 * Makes a background colour, a text slide or both, and hands them to the host as one. The fill,
 * the words and the seconds are held here; from them come the text and the background that both
 * the example slide and the take use. Words are also written to a draft at each change, so they
 * are there when the page is opened again. The seconds stay as typed until the moment of taking.
 */
import { useState } from 'react';
import {
  type BackgroundValue,
  colourBackground,
  shownFill,
} from '../../../../../../shared/slides/look/background-value';
import {
  sanitiseTextOverlay,
  type TextOverlay,
  textOverlayOf,
  textOverlayStyle,
} from '../../../../../../shared/slides/look/text-overlay';
import { BackgroundComposer } from '../../../../kit/background/background-composer';
import { toColour } from '../../../../kit/background/fill-colour';
import { TextArea } from '../../../../kit/controls/text-area';
import { useUnsavedWords } from '../../../../kit/dialogs/dialog';
import { NumberOption } from '../../../../kit/panel/number-option';
import { PanelSection } from '../../../../kit/panel/panel';
import { NO_WORDS, TextOverlayFields } from '../../../../kit/words/text-overlay-fields';
import { useSpell } from '../../../../window/spelling/spelling';
import { keepDraft, readDraft, wordsDraft } from '../../state/drafts';
import { usePicker } from '../picker-context';
import { PickerPage, TakeButton } from '../picker-page';
import './colour.css';

const MOST_SECONDS = 300;

/** A colour, and words on it. */
export function ColourPage({ withText }: { readonly withText: boolean }) {
  const { host } = usePicker();
  const { inSlideshow, addsSlides, allowText } = host;
  // Over a slideshow's own background words stand by themselves.
  const [fill, setFill] = useState<BackgroundValue>(() => {
    // Only the kind changes to 'none'; the colour stays in the value, so it is still there if the
    // operator switches the fill on.
    const colour = toColour(colourBackground(null));
    return inSlideshow && withText ? { ...colour, kind: 'none' } : colour;
  });
  // Held in state so that reading, keeping and taking name the same draft for as long as the page
  // is open.
  const [draft] = useState(() => wordsDraft(addsSlides ? 'slide' : 'background', withText));
  // A draft comes back as stored, so it is sanitised into a whole overlay before the fields use
  // it. Without text the page starts with no words, and no draft is read.
  const [words, setWords] = useState(() => (withText ? sanitiseTextOverlay(readDraft(draft)) : NO_WORDS));
  const [seconds, setSeconds] = useState('');
  // Null stands for no text, and everything below asks for that rather than looking at the words.
  // Where the host allows no text it is null whatever the words hold.
  const text = allowText ? textOverlayOf(words) : null;
  const { kind, colour } = shownFill(fill, inSlideshow, text !== null);
  // Null means no colour of its own. The typed slide and the host get this same value, so the
  // slide is taken as it was shown.
  const background = kind === 'none' ? null : colour;
  // For something that is there already: without them it stays as it was, and nobody would notice.
  useUnsavedWords(!addsSlides && text !== null);
  // Every change to the words has to come through here, removal too: setWords alone would leave
  // the old words in the draft.
  function write(written: TextOverlay): void {
    setWords(written);
    keepDraft(draft, written);
  }
  return (
    <PickerPage
      commit={
        <TakeButton choose={() => host.takeColour({ colour: background, text, draft, seconds: secondsOf(seconds) })} />
      }
    >
      <PanelSection title="Background colour">
        <BackgroundComposer value={fill} onChange={setFill} inSlideshow={inSlideshow} hasText={text !== null} />
      </PanelSection>
      {allowText && (
        <TextOverlayFields
          value={words}
          onChange={(change) => write({ ...words, ...change })}
          {...(!withText && { onRemove: () => write(NO_WORDS) })}
          field={<TypedSlide fill={background} words={words} onType={write} />}
        />
      )}
      {addsSlides && !inSlideshow && (
        <NumberOption
          label="Duration (seconds)"
          help="Left empty, the slide stays on screen until you advance"
          value={seconds}
          onChange={setSeconds}
          min={1}
          max={MOST_SECONDS}
        />
      )}
    </PickerPage>
  );
}

/** As typed, held to what the field offers; null for nothing. */
function secondsOf(typed: string): number | null {
  // parseFloat gives NaN for an empty field, and NaN > 0 is false, so that ends as null just as 0
  // and -3 do.
  const seconds = Number.parseFloat(typed);
  // '0.5' is raised to 1, '450' is lowered to 300 and '12.5' stays. The limits match the field's
  // min and max, which don't stop other numbers from being typed.
  return seconds > 0 ? Math.min(MOST_SECONDS, Math.max(1, seconds)) : null;
}

/** Who makes a text slide has words for it, and goes on behind those that were left here. */
function focus(field: HTMLTextAreaElement | null): void {
  // React calls a ref with null when the field goes, hence the question marks. The function stands
  // outside the component on purpose: one made anew at each render would be called again each time
  // and throw the caret to the end while somebody types in the middle.
  field?.focus({ preventScroll: true });
  // An empty selection at the length of the text puts the caret behind the last character, without
  // marking anything.
  field?.setSelectionRange(field.value.length, field.value.length);
}

/** The words are typed on the slide that they make, at its own scale. */
function TypedSlide({
  fill,
  words,
  onType,
}: {
  readonly fill: string | null;
  readonly words: TextOverlay;
  readonly onType: (words: TextOverlay) => void;
}) {
  const { color, fontFamily, fontSize, fontVariationSettings, lineHeight, textAlign, textShadow } =
    textOverlayStyle(words);
  // Turns the overlay's own names into values for alignSelf: 'middle' becomes 'center'. A new
  // vertical alignment needs an entry here.
  const place = { top: 'start', middle: 'center', bottom: 'end' }[words.text_vertical_alignment];
  return (
    <label className="qx-poster qx-typed-slide" style={{ backgroundColor: fill ?? undefined }}>
      <TextArea
        ref={focus}
        rows={1}
        aria-label={useSpell()('Text overlay')}
        style={{
          alignSelf: place,
          color,
          fontFamily,
          // As small as the room sees it, it couldn't be typed.
          fontSize: `max(14px, ${fontSize})`,
          fontVariationSettings,
          lineHeight,
          textAlign,
          textShadow,
        }}
        value={words.text_content}
        onChange={(text_content) => onType({ ...words, text_content })}
      />
    </label>
  );
}
