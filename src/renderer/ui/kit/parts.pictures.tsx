/*
 * Lays out the kit's parts on one sheet with invented content, to be drawn as a picture. The sheet
 * has three columns: a side panel with its sections and actions, then rows, choices and banners,
 * then two file cards and a table of facts. It holds no state and its handlers do nothing, so what
 * looks chosen, switched on or half downloaded is fixed by the props written here. The default
 * export hands the sheet over together with the size it is drawn at, and the two have to fit each
 * other.
 */
import dawn from '../pictures/art/dawn.svg';
import fields from '../pictures/art/fields.svg';
import night from '../pictures/art/night.svg';
import window from '../pictures/art/window.svg';
import type { Pictures } from '../pictures/picture';
import { Button } from './controls/button';
import { RadioCard, RadioCardList } from './controls/choices/radio-cards';
import { Icon } from './controls/icon';
import { fileBadges, keyAndLengthBadges } from './file-card/file-badges';
import { FileActions, FileCard, FilePlayRow, FileStatusRow, FileUpdateBanner } from './file-card/file-card';
import { AccessBanner, accessBannerCopy } from './item/access-banner';
import { ItemHeader } from './item/item-header';
import { ItemSpecs } from './item/item-specs';
import { MultitrackBanner } from './item/multitrack-banner';
import { PrimaryAction } from './item/primary-action';
import { VariantChoices } from './item/variant-choices';
import { DashedAddButton, PanelSection, SongWaysBackRow, SwitchField } from './panel/panel';
import { KeyTile } from './rows/key-tile';
import { SlideRow } from './rows/slide-row';

/**
 * Given as the handler to the parts below. It changes no state, so a press leaves the sheet as it
 * was drawn.
 */
const nothing = () => undefined;
/**
 * Each value is text, the tempo too, and is handed on as it stands. The list lies outside the
 * component, so it is the same array at each render.
 */
const specifications = [
  { heading: 'Key', value: 'D' },
  { heading: 'Tempo', value: '84' },
  { heading: 'Metre', value: '9/8' },
];

/**
 * Parts that look different by state come several times over: the main action once for each of
 * five kinds, of which just the downloading one has a phase and a percentage, and the slide row
 * plain, selected with a glyph on its picture, and with a grip, a note and no picture at all. The
 * panel is a bare aside with the panel's class and not the SidePanel component, so it has no label
 * and doesn't reach for the focus when it mounts. The ribbon is drawn if there is copy for its
 * kind. The chosen arrangement is found by its id, so chosenId has to match one of the choices.
 */
function Parts() {
  const ribbon = accessBannerCopy('stock');
  return (
    <div
      style={{ display: 'grid', gridTemplateColumns: 'repeat(3, 384px)', gap: 32, padding: 24, alignItems: 'start' }}
    >
      <div>
        <aside className="qx-side-panel">
          {ribbon && <AccessBanner {...ribbon} />}
          <ItemHeader compact thumbnail={dawn} title="Call to worship" variantTitle="Psalm 95" onClose={nothing} />
          <div className="qx-panel-body qx-scroll">
            <PanelSection title="Timing">
              <SwitchField
                checked
                label="Advance automatically"
                help="When off, this slide stays on screen until you advance"
                onChange={nothing}
              />
            </PanelSection>
            <PanelSection title="At the end">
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
              <DashedAddButton title="Add picture" onClick={nothing} />
            </PanelSection>
            <SongWaysBackRow undo={nothing} reset={{ title: 'Reset mix', action: nothing }} />
            <PrimaryAction kind="download" onDownload={nothing} />
            <PrimaryAction kind="downloading" downloadPhase="downloading" percent={64} onDownload={nothing} />
            <PrimaryAction kind="downloaded" onDownload={nothing} />
            <PrimaryAction kind="update" onDownload={nothing} />
            <PrimaryAction kind="none" onDownload={nothing} />
          </div>
        </aside>
      </div>
      <div style={{ display: 'grid', gap: 24 }}>
        <div className="qx-rows">
          <SlideRow
            slideId="1"
            title="Morning over the hills"
            subtitle="8 s"
            thumb={{ kind: 'poster', src: dawn }}
            onRemove={nothing}
          />
          <SlideRow
            slideId="2"
            selected
            title="East window"
            subtitle="8 s"
            thumb={{ kind: 'poster', src: window, overlayIcon: 'play' }}
            onSelect={nothing}
            onRemove={nothing}
          />
          <SlideRow
            slideId="3"
            grip
            title="Mission report"
            note="Missing from this computer"
            thumb={{ kind: 'transparent', icon: 'film' }}
            onRemove={nothing}
          />
        </div>
        <VariantChoices
          label="Arrangement"
          chosenId="a"
          onChoose={nothing}
          choices={[
            { id: 'a', title: 'Sunday morning', trailing: 'Last used yesterday' },
            { id: 'b', title: 'Evening, without drums', trailing: 'Never used' },
          ]}
        />
        <div className="qx-actions">
          <KeyTile size="panel" word="D" />
          <KeyTile size="panel" picture={dawn} warning="Pad audio missing" />
          <KeyTile size="compact" word="Auto" />
        </div>
        <MultitrackBanner notice="offer">
          <span className="qx-actions">
            <Button variant="tinted" size="sm">
              <Icon name="download" />
              <span>Upgrade</span>
            </Button>
          </span>
        </MultitrackBanner>
      </div>
      <div>
        <FileCard
          fileId="song"
          title="Sunday morning"
          badges={keyAndLengthBadges('D', 0, 242)}
          poster={
            <span className="qx-poster">
              <img src={night} alt="" />
            </span>
          }
          actions={<FileActions onAddToPlaylist={nothing} />}
        >
          <FilePlayRow onPlay={nothing} />
        </FileCard>
        <FileCard
          fileId="film"
          title="harbour-school_final.mp4"
          extension="mp4"
          badges={fileBadges({
            sizeBytes: 118e6,
            resolution: '1080p',
            durationSeconds: 300,
            durationFormatted: null,
            mediaType: 'video',
          })}
          poster={
            <span className="qx-poster">
              <img src={fields} alt="" />
            </span>
          }
        >
          <FileStatusRow onDelete={nothing} />
          <FileUpdateBanner details="countdown-music-2.mp4 · 120.1 MB · 5:00" onDownloadReplacement={nothing} />
        </FileCard>
        <ItemSpecs specifications={specifications} showDescription={false} />
      </div>
    </div>
  );
}

/**
 * The view is made when all is called, and not when the module loads. Three columns of 384, two
 * gaps of 32 and a padding of 24 on either side come to 1264, so a width of 1280 leaves 16 over; a
 * wider column or a fourth one needs a larger size here. The satisfies clause checks the shape and
 * keeps the narrower type.
 */
export default { all: () => ({ view: <Parts />, sizes: [[1280, 1100]] }) } satisfies Pictures;
