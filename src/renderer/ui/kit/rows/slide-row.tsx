/*
 * Draws a slide as a row: an optional grip, a small picture, its words and an optional button to
 * remove it. With `onSelect` the row itself acts as a button, through the attributes and handlers
 * from `pressable`; without it the row takes neither focus nor clicks. The buttons inside keep
 * their clicks to themselves, so that using them doesn't select the row. `SlideRowThumb` draws the
 * picture by the thumb's kind.
 */
import { type CSSProperties, type HTMLAttributes, type ReactNode, type Ref, useId } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { ReadablePicture } from '../faces/readable-picture';

/** The small picture of a slide: as it is, as its colour, or as an open place where it shows what lies behind it. */
export type SlideThumb =
  | { readonly kind: 'poster'; readonly src: string; readonly overlayIcon?: string }
  | { readonly kind: 'colour'; readonly colour: string; readonly icon: string }
  | { readonly kind: 'transparent'; readonly icon: string };

export interface SlideRowProps {
  readonly slideId: string;
  readonly title: string;
  readonly subtitle?: string | null | undefined;
  readonly note?: string | null | undefined;
  /**
   * Only 'warning' adds a class; a muted note looks like any other line.
   */
  readonly noteTone?: 'warning' | 'muted';
  readonly thumb: SlideThumb;
  /** The row can be moved; the drag kit's own attributes go on the grip. */
  readonly grip?: boolean;
  /**
   * This and the next two count only with `grip`. Without `gripProps` the grip is a bare icon, and
   * label and ref go unused.
   */
  readonly gripLabel?: string;
  readonly gripRef?: Ref<HTMLButtonElement>;
  readonly gripProps?: HTMLAttributes<HTMLButtonElement>;
  readonly nodeRef?: Ref<HTMLDivElement>;
  readonly style?: CSSProperties;
  readonly selected?: boolean;
  readonly onSelect?: () => void;
  readonly onRemove?: () => void;
  readonly removeLabel?: string;
}

export function SlideRow({
  slideId,
  title,
  subtitle,
  note,
  noteTone = 'warning',
  thumb,
  grip = false,
  gripLabel = 'Reorder',
  gripRef,
  gripProps,
  nodeRef,
  style,
  selected = false,
  onSelect,
  onRemove,
  removeLabel = 'Remove',
}: SlideRowProps) {
  const spell = useSpell();
  // Unique to each row, so that a slide listed twice still has each row named by its own words.
  const wordsId = useId();
  return (
    // A row holds buttons of its own, so that it can't be one.
    <div
      ref={nodeRef}
      style={style}
      data-slide-id={slideId}
      className={`shared-slide-row ${selected ? 'selected' : ''}`.trimEnd()}
      data-part="row"
      {...(onSelect && pressable(onSelect, selected))}
      // By its own words, without its buttons'.
      aria-labelledby={onSelect && wordsId}
    >
      {grip &&
        (gripProps ? (
          <button
            type="button"
            ref={gripRef}
            className="qx-grip"
            aria-label={spell(gripLabel)}
            {...gripProps}
            onClick={(event) => event.stopPropagation()}
          >
            <Icon name="grip-vertical" />
          </button>
        ) : (
          <Icon name="grip-vertical" />
        ))}
      <SlideRowThumb thumb={thumb} />
      <span id={wordsId} className="qx-row-words">
        <div className="qx-line">{title}</div>
        {subtitle && <div className="qx-line">{subtitle}</div>}
        {note && <div className={`qx-line ${noteTone === 'warning' ? 'qx-tone-warning' : ''}`.trimEnd()}>{note}</div>}
      </span>
      {onRemove && (
        <Button
          variant="icon"
          aria-label={spell(removeLabel)}
          onClick={(event) => {
            // Otherwise the click would reach the row too and select the slide that is being
            // removed.
            event.stopPropagation();
            onRemove();
          }}
        >
          <Icon name="xmark" />
        </Button>
      )}
    </div>
  );
}

function pressable(onSelect: () => void, selected: boolean): HTMLAttributes<HTMLElement> {
  return {
    role: 'button',
    tabIndex: 0,
    'aria-current': selected,
    onClick: onSelect,
    onKeyDown(event) {
      // Keys pressed on the grip or the remove button bubble up to here. Taking them would select
      // the row, and `preventDefault` would keep those buttons from being pressed by keyboard.
      if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
      // Space would scroll the page otherwise.
      event.preventDefault();
      onSelect();
    },
  };
}

/**
 * A poster without an overlay icon has the image icon to fall back on. With one, `otherwise` is
 * false, so the two icons are never drawn together.
 */
function SlideRowThumb({ thumb }: { readonly thumb: SlideThumb }) {
  if (thumb.kind === 'poster') {
    return (
      <span className="qx-row-thumb">
        <ReadablePicture sources={[thumb.src]} otherwise={!thumb.overlayIcon && <Icon name="image" />} />
        {thumb.overlayIcon && <Icon name={thumb.overlayIcon} className="qx-on-thumb" />}
      </span>
    );
  }
  // Only colour and transparent are left here. TypeScript follows the check through this constant,
  // which is what allows `thumb.colour` below.
  const isOpen = thumb.kind === 'transparent';
  return (
    <span
      className={`qx-row-thumb ${isOpen ? 'qx-row-thumb-empty' : ''}`.trimEnd()}
      style={isOpen ? undefined : { backgroundColor: thumb.colour }}
    >
      <Icon name={thumb.icon} className={isOpen ? '' : 'qx-on-thumb'} />
    </span>
  );
}

/** A row's thumb where the media has no picture. */
export function MediaPlaceholder({
  glyph = 'music',
  glyphClassName = '',
}: {
  readonly glyph?: string;
  readonly glyphClassName?: string;
}): ReactNode {
  return <Icon name={glyph} className={glyphClassName} />;
}
