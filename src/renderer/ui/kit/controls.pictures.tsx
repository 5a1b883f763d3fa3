/*
 * Sets out the kit's controls as named pictures, each a function that gives a view and, where
 * something has to be opened first, an `act` to run on the page. The values are fixed and the
 * handlers do nothing, so a picture shows the state written here and a press can't move a
 * controlled value. Toasts are the exception: `showToast` is called from outside the view, and the
 * host placed in that picture draws them.
 */
import type { ReactNode } from 'react';
import { COLOR_PRESETS } from '../../../shared/slides/look/colour-presets';
import type { Pictures } from '../pictures/picture';
import { showToast } from '../window/toasts/toasts';
import { Button, type ButtonVariant } from './controls/button';
import { CapoStepper } from './controls/capo-stepper';
import { RadioCard, RadioCardList } from './controls/choices/radio-cards';
import { Switch } from './controls/choices/switch';
import { CHORD_MODE_OPTIONS, PillChoice, TabPill, TabPills } from './controls/choices/tab-pills';
import { ColorPickerField } from './controls/color-picker-field';
import { Icon } from './controls/icon';
import { OptionRow } from './controls/option-row';
import { RangeSlider } from './controls/range-slider';
import { ConfirmDialog } from './dialogs/confirm-dialog';
import { Menu } from './menus/menu';
import { MenuDivider, MenuItem } from './menus/menu-item';
import { ToastHost } from './toasts/toast-host';

/**
 * For the handlers that a control requires but a still picture has no use for.
 */
const nothing = () => undefined;
/**
 * Written out by hand: a name that is no variant fails to compile, but a new variant has to be
 * added here to get its row.
 */
const VARIANTS: readonly ButtonVariant[] = [
  'primary',
  'success',
  'warning',
  'ghost',
  'tinted',
  'text',
  'inline',
  'destructive',
];

/**
 * One column with even gaps, at most 760 pixels wide, so controls that stretch keep a sensible
 * width.
 */
function Sheet({ children }: { readonly children: ReactNode }) {
  return <div style={{ display: 'grid', gap: 16, padding: 32, maxWidth: 760 }}>{children}</div>;
}

/**
 * The check by `satisfies` holds each entry to the type of a picture, yet keeps the exact names of
 * the entries.
 */
export default {
  // One row for each variant, with the same six buttons in the same order: plain, with an icon,
  // small, large pill, disabled and busy. A column can thus be compared from one variant to the
  // next.
  buttons: () => ({
    view: (
      <Sheet>
        {VARIANTS.map((variant) => (
          <div key={variant} className="qx-actions">
            <Button variant={variant}>Save</Button>
            <Button variant={variant}>
              <Icon name="plus" />
              <span>Add song</span>
            </Button>
            <Button variant={variant} size="sm">
              Small
            </Button>
            <Button variant={variant} size="lg" pill>
              Live
            </Button>
            <Button variant={variant} disabled>
              Disabled
            </Button>
            <Button variant={variant} busy>
              Busy
            </Button>
          </div>
        ))}
      </Sheet>
    ),
  }),
  // Shows a chosen and an unchosen state side by side where a control has both, as with the pills
  // and the radio cards. The slider is `readOnly` because it has a value and no handler, which
  // React would otherwise warn about.
  choices: () => ({
    view: (
      <Sheet>
        <TabPills>
          <TabPill active>Pages</TabPill>
          <TabPill>Scroll</TabPill>
        </TabPills>
        <PillChoice name="chords" label="Chords" options={CHORD_MODE_OPTIONS} value="corner" onSelect={nothing} />
        <RadioCardList>
          <RadioCard
            active
            icon="shuffle"
            title="Crossfade"
            description="Into the next slide, over 2 seconds"
            onClick={nothing}
          />
          <RadioCard icon="pause" title="Wait" description="Hold on black until you advance" onClick={nothing} />
        </RadioCardList>
        <OptionRow label="Advance automatically">
          <Switch checked label="Advance automatically" onChange={nothing} />
        </OptionRow>
        <OptionRow label="Tempo">
          <RangeSlider value={40} min={0} max={100} aria-label="Tempo" readOnly />
        </OptionRow>
        <OptionRow label="Capo">
          <CapoStepper fret={2} song={{ key: 'D', offset: 0 }} onChange={nothing} />
        </OptionRow>
        <OptionRow label="Colour">
          <ColorPickerField value="#FFF3E0" swatches={['#000000', '#FFF3E0']} ariaLabel="Colour" onPick={nothing} />
        </OptionRow>
      </Sheet>
    ),
  }),
  // What floats above the page: an open menu and the toasts. Neither shows from the view alone, so
  // `act` brings them out.
  floats: () => ({
    view: (
      <Sheet>
        <Menu trigger={<Icon name="gear" />} triggerLabel="Playlist options" triggerClassName="qx-btn btn-theme-icon">
          <MenuItem icon="pen">Edit details</MenuItem>
          <MenuItem icon="clone">Duplicate</MenuItem>
          <MenuDivider />
          <MenuItem icon="trash" danger>
            Delete playlist
          </MenuItem>
        </Menu>
        <ToastHost />
      </Sheet>
    ),
    // Needs the view on the page already, as it looks for the button there.
    act: (page) => {
      // The first button on the page is the menu's trigger. A button placed before it in the sheet
      // would be pressed instead, and the menu would stay shut.
      page.querySelector('button')?.click();
      showToast('success', 'Added to “Sunday morning”');
      showToast('warning', 'The projector was unplugged');
      // The long file name has no spaces, to show how a toast copes with a word that is hard to
      // break.
      showToast('error', 'That file could not be copied: harvest-2026_final_with-choir-and-organ_1080p.mp4');
    },
  }),
  'any-colour': () => ({
    view: (
      <Sheet>
        <ColorPickerField
          value="#FFF3E0"
          swatches={COLOR_PRESETS.map(({ color }) => color)}
          ariaLabel="Colour"
          onPick={nothing}
        />
      </Sheet>
    ),
    // The picker's field is the only control in the sheet, so the first input is the one to press.
    // The picture then shows what the press opens, with all the presets as swatches.
    act: (page) => page.querySelector('input')?.click(),
  }),
  // Needs no `act`: the prompt is passed in from the start. It fills in the warning and the
  // destructive look as well, so the fullest form of the dialog is the one drawn.
  question: () => ({
    view: (
      <ConfirmDialog
        prompt={{
          title: 'Delete “Harvest supper”?',
          message: 'Its 12 slides go with it.',
          confirmText: 'Delete',
          destructive: true,
          warning: 'It is on air.',
        }}
        onAnswer={nothing}
      />
    ),
  }),
} satisfies Pictures;
