/*
 * Asks for the title of a new slideshow, which may be left empty, and hands it to the host. What
 * is typed is kept as a draft, so it survives leaving the page, and is dropped once the slideshow
 * has been taken. The button and the Enter key both end in the same create function.
 */
import { type FormEvent, useId, useState } from 'react';
import { textOrNull } from '../../../../../../shared/values/json';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { endDraft, keepDraft, readDraft } from '../../state/drafts';
import type { PickerHost } from '../../state/host';
import { usePicker } from '../picker-context';
import { PickerPage, TakeButton } from '../picker-page';

/** A slideshow begins with its name, or without one. */
export function SlideshowPage({ takeSlideshow }: { readonly takeSlideshow: NonNullable<PickerHost['takeSlideshow']> }) {
  const picker = usePicker();
  const spell = useSpell();
  const id = useId();
  // The draft is read once, on opening. Anything in it that isn't text counts as an empty title,
  // so the input always has a string.
  const [title, setTitle] = useState(() => textOrNull(readDraft('slideshow-title')) ?? '');

  async function create(): Promise<void> {
    // '  Easter ' is taken as 'Easter', while spaces alone trim to nothing and become null, the
    // sign for no title.
    await takeSlideshow(title.trim() || null);
    // Comes after the await for a reason: if taking fails this line isn't reached, and the title
    // is still there for another try.
    endDraft('slideshow-title');
  }
  function write(written: string): void {
    setTitle(written);
    // Kept as typed, spaces included; trimming waits until the slideshow is created, or a space
    // between two words could not be typed.
    keepDraft('slideshow-title', written);
  }

  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    // Enter in the field has no TakeButton around it, so create is given to picker.take here.
    void picker.take(create);
  }

  return (
    <PickerPage commit={<TakeButton icon="plus" label="Create slideshow" choose={create} />}>
      <div>
        <strong>
          <Spell>Slideshow</Spell>
        </strong>
        <p className="qx-note">
          <Spell>
            Several slides in one — text, images, colours or videos that fade between each other over one shared
            background, with music of its own if you want it
          </Spell>
        </p>
      </div>
      <form className="qx-panel-section" onSubmit={submit}>
        <label className="qx-caption" htmlFor={id}>
          <Spell>Title (optional)</Spell>
        </label>
        <input
          id={id}
          className="form-control"
          maxLength={120}
          placeholder={spell('Slideshow')}
          value={title}
          onChange={({ currentTarget }) => write(currentTarget.value)}
        />
        <p className="qx-detail">
          <Spell>You’ll add the slides, background and music next</Spell>
        </p>
      </form>
    </PickerPage>
  );
}
