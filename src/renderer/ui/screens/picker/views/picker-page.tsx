/*
 * Holds the frame and the shared pieces that the picker's pages are made of: the scrolling page
 * with its way back, the search field, the button that takes a choice, and the notes for empty,
 * loading and unsuitable content. They keep almost nothing themselves: query, scroll positions and
 * the taking state live in the picker. A page that is left and opened again can therefore be shown
 * as it was.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../../../kit/controls/button';
import { Icon } from '../../../kit/controls/icon';
import { searchEscapeHandler } from '../../../kit/controls/search-escape';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { usePicker, usePickerState, useQuery } from './picker-context';

/** A page of the picker: the way back, what is on it, and what it ends with. It opens where it was left. */
export function PickerPage({
  back = 'Back to options',
  commit,
  children,
}: {
  readonly back?: string;
  readonly commit?: ReactNode;
  readonly children?: ReactNode;
}) {
  const picker = usePicker();
  // Fixed at the first render, when this page is the last one in the stack. Read later, it could
  // be the id of a page opened on top, and the scroll position would be stored under the wrong
  // page.
  const [id] = useState(() => picker.state.getState().pages.at(-1)?.id ?? 0);
  const body = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, so the page isn't seen at its top first and
  // then jumping. A page without a stored position starts at 0.
  useLayoutEffect(() => {
    if (body.current) body.current.scrollTop = picker.scrolled.get(id) ?? 0;
  }, [picker, id]);
  return (
    <>
      <button type="button" className="qx-back-row" onClick={picker.back}>
        <Icon name="chevron-left" />
        <Spell>{back}</Spell>
      </button>
      <div
        ref={body}
        className="qx-panel-body qx-scroll"
        onScroll={({ currentTarget }) => picker.scrolled.set(id, currentTarget.scrollTop)}
      >
        {children}
      </div>
      {commit && <footer className="qx-commit">{commit}</footer>}
    </>
  );
}

export function PickerSearch({
  label = 'Search',
  placeholder = 'Search...',
}: {
  readonly label?: string;
  readonly placeholder?: string;
}) {
  // The field shows the query of the page on top of the stack and writes through picker.search, so
  // it has no text of its own. The Escape handler is told whether the field is empty, and clears
  // it by the same call.
  const picker = usePicker();
  const query = useQuery();
  const spell = useSpell();
  return (
    <label className="qx-search">
      <Icon name="magnifying-glass" />
      <input
        type="search"
        className="form-control"
        placeholder={spell(placeholder)}
        aria-label={spell(label)}
        value={query}
        onChange={({ currentTarget }) => picker.search(currentTarget.value)}
        onKeyDown={searchEscapeHandler({ isEmpty: query === '', onClear: () => picker.search('') })}
      />
    </label>
  );
}

/** The button that hands over a choice, once. It says what the picker was opened for, or what else is said of it. */
export function TakeButton({
  choose,
  icon,
  label,
  disabled = false,
  ariaLabel,
}: {
  readonly choose: () => Promise<void>;
  readonly icon?: string;
  readonly label?: string;
  readonly disabled?: boolean;
  readonly ariaLabel?: string;
}) {
  // The choice isn't run here but given to picker.take, whose isTaking disables each TakeButton
  // until it is over.
  const picker = usePicker();
  const isTaking = usePickerState((state) => state.isTaking);
  const { title } = picker.host;
  // With a label the icon is the caller's matter, and leaving it out means none. Without one the
  // host's title decides: null gives a plus and "Add slide", while a title such as "Choose
  // picture" gives a check and that title.
  const glyph = label ? icon : title === null ? 'plus' : 'check';
  return (
    <Button
      variant="primary"
      className="qx-w-100"
      disabled={disabled || isTaking}
      aria-label={ariaLabel}
      onClick={() => void picker.take(choose)}
    >
      {glyph && <Icon name={glyph} />}
      <span className="qx-line">
        <Spell>{label ?? title ?? 'Add slide'}</Spell>
      </span>
    </Button>
  );
}

/**
 * Children go below the words, for instance a button to try again.
 */
export const Nothing = ({ words, children }: { readonly words: string; readonly children?: ReactNode }) => (
  <div className="qx-empty">
    <Icon name="folder-open" />
    <p>
      <Spell>{words}</Spell>
    </p>
    {children}
  </div>
);

/**
 * The status role lets screen readers announce the loading.
 */
export const Reading = () => (
  <div className="qx-empty" role="status">
    <span className="qx-spinner" />
    <Spell>Loading...</Spell>
  </div>
);

/** Over the picture of what doesn't fit here. */
export const UnsuitableMark = () => (
  <span className="qx-on-picture">
    <Spell>Unsuitable</Spell>
  </span>
);
