/*
 * Draws the settings of the words laid over a slide, from the text itself to its vertical
 * position. The values live with the owner: each control shows what `value` holds and hands
 * `onChange` an object with the one field it changed, so the owner has to merge that and pass the
 * result back in. The component itself remembers only whether the section is open, and, in a ref,
 * that the add button was just pressed, which sends the focus to the new text area. With
 * `onRemove` the section can shrink to a single button; without it, it starts open.
 */
import { type ReactNode, useRef, useState } from 'react';
import { MAX_TEXT_FONT_PX } from '../../../../shared/slides/look/appearance';
import { sanitiseTextOverlay, type TextOverlay, textOverlayOf } from '../../../../shared/slides/look/text-overlay';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { ColourChoice } from '../background/colour-choice';
import { TabPill, TabPills } from '../controls/choices/tab-pills';
import { Icon } from '../controls/icon';
import { OptionRow } from '../controls/option-row';
import { TextArea } from '../controls/text-area';
import { PanelActionButton, PanelSection, SettingsActionButton } from '../panel/panel';
import { FontChoice } from './font-choice';

/** Pixels of a frame 1920 wide. */
const FONT_SIZES = [24, 32, 48, 64, 80, 96, 112, 128, 160, 192].filter((size) => size <= MAX_TEXT_FONT_PX);

/**
 * The pills show only the icon, so `label` is what a screen reader is told. `as const` keeps each
 * value a literal type instead of a plain string.
 */
const ALIGNMENTS = [
  { value: 'left', label: 'Left', icon: 'align-left' },
  { value: 'center', label: 'Centre', icon: 'align-center' },
  { value: 'right', label: 'Right', icon: 'align-right' },
] as const;

const PLACES = [
  { value: 'top', label: 'Top' },
  { value: 'middle', label: 'Middle' },
  { value: 'bottom', label: 'Bottom' },
] as const;

export interface TextOverlayFieldsProps {
  /**
   * Complete even where a slide has no words: `textOverlayOf` returning null is what tells that
   * case apart.
   */
  readonly value: TextOverlay;
  /** Only what was changed. */
  readonly onChange: (change: Partial<TextOverlay>) => void;
  /** Words that may be absent: they are added and taken away by a button. */
  readonly onRemove?: () => void;
  /** Where they are typed, in the place of a plain field. */
  readonly field?: ReactNode;
}

/** Words over a slide: their text and how it is set. They open once there are words, and when some are to be added. */
export function TextOverlayFields({ value, onChange, onRemove, field }: TextOverlayFieldsProps) {
  const spell = useSpell();
  // Read on the first render only. A later change of `value` neither opens nor closes the section;
  // just the two buttons do.
  const [isOpen, setIsOpen] = useState(!onRemove || textOverlayOf(value) !== null);
  // A ref and not state, since nothing drawn depends on it and changing it must not cause another
  // render.
  const isAdded = useRef(false);

  if (!isOpen) {
    return (
      <PanelSection title="Text overlay">
        <SettingsActionButton
          icon="font"
          onClick={() => {
            // Raised in the same press that opens the section, so the text area finds it when it
            // mounts. A section that starts open leaves it false and takes no focus.
            isAdded.current = true;
            setIsOpen(true);
          }}
        >
          <Spell>Add text overlay</Spell>
        </SettingsActionButton>
      </PanelSection>
    );
  }
  // The select needs an option for the size in use, even one that isn't on the list: 72 goes in
  // between 64 and 80, while a listed size is dropped by the Set as a duplicate. The comparison is
  // numeric because the default sort goes by text and would put 112 before 24.
  const sizes = [...new Set([...FONT_SIZES, value.text_font_size])].sort((a, b) => a - b);
  return (
    <PanelSection title="Text overlay">
      {field ?? (
        <TextArea
          ref={(element) => {
            // This callback is a new function on each render, so React calls it again each time.
            // Clearing the flag after the first call keeps later renders from pulling the focus
            // back out of another control.
            if (isAdded.current) element?.focus();
            isAdded.current = false;
          }}
          className="form-control"
          rows={3}
          aria-label={spell('Text overlay')}
          value={value.text_content}
          onChange={(text_content) => onChange({ text_content })}
        />
      )}
      <OptionRow label="Font size">
        <select
          className="form-select"
          aria-label={spell('Font size')}
          value={value.text_font_size}
          onChange={({ currentTarget }) => onChange({ text_font_size: Number(currentTarget.value) })}
        >
          {sizes.map((size) => (
            <option key={size} value={size}>
              {size}px
            </option>
          ))}
        </select>
      </OptionRow>
      <OptionRow label="Font">
        <FontChoice
          ariaLabel={spell('Font')}
          value={value.text_font_family}
          onChange={(text_font_family) => onChange({ text_font_family })}
        />
      </OptionRow>
      <span className="qx-field-label">
        <Spell>Text colour</Spell>
      </span>
      <ColourChoice
        value={value.text_font_color}
        otherwise="#FFFFFF"
        presetsLabel="Text colour presets"
        customLabel="Custom text colour"
        onPick={(text_font_color) => onChange({ text_font_color })}
      />
      <OptionRow label="Alignment">
        <TabPills ariaLabel={spell('Alignment')}>
          {ALIGNMENTS.map(({ value: alignment, label, icon }) => (
            <TabPill
              key={alignment}
              active={alignment === value.text_alignment}
              ariaPressed={alignment === value.text_alignment}
              ariaLabel={spell(label)}
              onClick={() => onChange({ text_alignment: alignment })}
            >
              <Icon name={icon} />
            </TabPill>
          ))}
        </TabPills>
      </OptionRow>
      <OptionRow label="Vertical position">
        <TabPills ariaLabel={spell('Vertical position')}>
          {PLACES.map(({ value: place, label }) => (
            <TabPill
              key={place}
              active={place === value.text_vertical_alignment}
              ariaPressed={place === value.text_vertical_alignment}
              onClick={() => onChange({ text_vertical_alignment: place })}
            >
              <Spell>{label}</Spell>
            </TabPill>
          ))}
        </TabPills>
      </OptionRow>
      {onRemove && (
        <PanelActionButton
          variant="destructive"
          onClick={() => {
            // The section closes by itself, whatever the owner then does with `value`. Pressing
            // the add button later shows the fields with the value held at that time.
            onRemove();
            setIsOpen(false);
          }}
        >
          <Icon name="trash" />
          <Spell>Remove text overlay</Spell>
        </PanelActionButton>
      )}
    </PanelSection>
  );
}

/** Words as they are before anybody has set them. */
export const NO_WORDS: TextOverlay = sanitiseTextOverlay(null);
