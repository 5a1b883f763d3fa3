/*
 * Draws the card of a slideshow. The settings, the slides inside, the issue and the length are
 * worked out once and handed to one of two faces: a music row when there is nothing to see, else a
 * stage with a filmstrip, followed by a row for the music beneath it. Downloads of service music
 * are read from a store of their own, apart from the playlists' state.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import {
  type BedRow,
  bedPills,
  bedVolumePills,
  childFace,
  musicEntryTitle,
  packageBed,
  slideshowBackdrop,
  slideshowWords,
  trackBed,
} from '../../../../../../shared/playlists/editor/slideshow-card';
import { slideshowDurationText } from '../../../../../../shared/playlists/editor/slideshow-length';
import type { ServiceMusicSelection } from '../../../../../../shared/service-music/selection';
import { resolveImageFit } from '../../../../../../shared/slides/look/appearance';
import { textOverlayOf } from '../../../../../../shared/slides/look/text-overlay';
import {
  playsServiceMusic,
  poolOf,
  type SlideshowSettings,
  showsAsEntry,
  slideshowConfig,
} from '../../../../../../shared/slides/slideshow/healed-settings';
import { counted } from '../../../../../../shared/words/counted';
import { durationWords } from '../../../../../../shared/words/duration-words';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Words } from '../../../../kit/faces/words';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylists } from '../../editor';
import { content } from '../../facts/card-pills';
import { useFileDownload, usePlacedFile, useSlideIssue, useSlideshowIssue } from '../../placed-files';
import { serviceMusic } from '../../service-music';
import { SlideSection, SlideTile, SlideWordsColumn } from './card-parts';
import type { FaceProps } from './face';

/**
 * The most slides that the filmstrip shows. With six slides it draws four frames and "+2", while
 * the badge on the picture still counts six.
 */
const FRAMES = 4;

/** Several slides in one card, over one background and with music of their own; or music alone. */
export function SlideshowFace({ row, live }: FaceProps) {
  const settings = slideshowConfig(row);
  const children = usePlaylists(({ slides }) => runningOrder(slides).childrenOf(row.id));
  // All three must hold. A single slide, or a background to look at, already needs the stage.
  const isMusic = playsServiceMusic(settings) && children.length === 0 && settings.background.visual.type === 'none';
  // Has a line of its own because it is a hook: written after the ?? below, it would run only when
  // the slide has no issue itself.
  const lacks = useSlideshowIssue(row, children);
  const issue = useSlideIssue(row)?.reason ?? lacks;
  const length = slideshowDurationText(settings, children, durationWords);
  const musicTitle = usePlaylists(({ slides }) => musicEntryTitle(slides, row));

  // The choice comes after the hooks above, so their order stays the same when a slideshow gains
  // its first slide. Each face is a component and may call hooks of its own.
  if (isMusic) return <MusicFace {...{ row, live, settings, issue, length, musicTitle }} />;
  // The slides travel as the prop named children, which React also fills from nested elements;
  // anything nested here would take their place.
  return <StageFace {...{ row, live, settings, children, issue, length, musicTitle }} />;
}

interface SlideshowFacts extends FaceProps {
  readonly settings: SlideshowSettings;
  readonly issue: string | null;
  readonly length: string;
  /**
   * Null leaves the music card's title blank, unless the operator has given it one.
   */
  readonly musicTitle: string | null;
}

/** Music without anything to see: a stage would be an empty frame. */
function MusicFace({ row, live, settings, issue, length, musicTitle }: SlideshowFacts) {
  const pool = poolOf(settings);
  // The package's title goes on the second line. The first is the card's own title or, where that
  // is only spaces, the title of the music entry.
  const { pictureUrl, title } = packageBed(pool);
  return (
    <>
      <SlideSection
        isSound
        picture={<MusicTile src={pictureUrl} />}
        percent={usePackagePercent(pool)}
        pills={[content('music', length), ...bedVolumePills(settings)]}
        identity={
          <SlideWordsColumn
            title={row.custom_title?.trim() || <Spell>{musicTitle ?? ''}</Spell>}
            lines={[<Words key="package" of={title} />]}
            issue={issue}
          />
        }
      />
      {live}
    </>
  );
}

/**
 * Draws the stage, then the live line, then the music. A slideshow that shows as an entry gets
 * "Hold" in place of its length, and no icon before its words.
 */
function StageFace({
  row,
  live,
  settings,
  children,
  issue,
  length,
  musicTitle,
}: SlideshowFacts & { readonly children: readonly SlideRow[] }) {
  const { type, file_id } = settings.background.visual;
  // Only an image or a video has a file to look up; otherwise the hook is asked with null.
  const read = usePlacedFile(type === 'image' || type === 'video' ? file_id : null);
  // Until the file has been read there is no backdrop: no pill for it, no fill, and nothing is
  // called missing.
  const backdrop = read && slideshowBackdrop(settings, read);
  // Set once the operator has opened the slideshow as such, and passed on because it bears on
  // whether the card shows as an entry.
  const isFullView = usePlaylists(({ fullViewIds }) => fullViewIds.has(row.id));
  const isEntry = showsAsEntry(settings, children, isFullView);
  const words = slideshowWords(row, settings, backdrop, { isEntry, hasSlides: children.length > 0, musicTitle });
  const icon = backdrop?.kind === 'video' ? 'film' : 'image';
  return (
    <>
      <SlideSection
        picture={<Stage {...{ settings, children }} fill={backdrop?.fill} pictureUrl={backdrop?.thumbnailUrl} />}
        missing={backdrop?.missing ?? false}
        pills={[
          isEntry ? content('hand', 'Hold') : content('clock', length),
          ...(backdrop ? [{ icon, text: backdrop.pillText }] : []),
        ]}
        identity={
          <>
            {!isEntry && <Icon name="images" className="qx-slide-tile" />}
            <SlideWordsColumn
              title={<Words of={words.title} />}
              lines={[words.subtitle && <Words key="second" of={words.subtitle} />]}
              issue={issue}
            />
          </>
        }
      />
      {live}
      <Bed row={row} settings={settings} />
    </>
  );
}

/** The slideshow's background with one of its slides over it: the one that is pointed at, else the first. */
function Stage({
  settings,
  children,
  fill = null,
  pictureUrl = null,
}: {
  readonly settings: SlideshowSettings;
  readonly children: readonly SlideRow[];
  readonly fill?: string | null | undefined;
  readonly pictureUrl?: string | null | undefined;
}) {
  const detailsArriving = usePlaylists((state) => state.detailsArriving);
  // Holds an id and not a place, so a reordering under the pointer keeps the same slide on the
  // stage.
  const [pointedAt, pointAt] = useState<string | null>(null);
  const faces = children.slice(0, FRAMES).map((child) => childFace(child, detailsArriving));
  // Falls back on the first frame when nothing is pointed at, or when the slide that was has since
  // been removed. Without slides it is undefined, and the slideshow's own look is drawn.
  const shown = faces.find(({ id }) => id === pointedAt) ?? faces[0];
  // Not a ?? on purpose: a slide without words shows none, and the slideshow's text appears only
  // while it has no slides.
  const overlay = shown ? shown.overlay : textOverlayOf(settings.text);
  const ground = shown?.fill ?? fill;
  // A slide with a fill of its own covers the slideshow's picture, so that picture isn't drawn.
  const backdropUrl = shown?.fill ? null : pictureUrl;
  // The placeholder is for a stage with neither colour nor words. Words without a colour make it
  // false, and the stage then turns black beneath them. Of the two pictures below only one may
  // carry it: the slideshow's, if there is one and the slide has no image, else the slide's.
  const sign = !ground && !overlay && <Icon name="images" />;
  return (
    <div>
      <div className="qx-poster" style={{ backgroundColor: ground ?? (sign ? undefined : '#000') }}>
        {backdropUrl && (
          <ReadablePicture
            sources={[backdropUrl]}
            fit={resolveImageFit(settings.background.visual.fit, 'cover')}
            otherwise={!shown?.imageUrl && sign}
          />
        )}
        <ReadablePicture
          sources={[shown?.imageUrl ?? null]}
          fit={shown?.fit}
          otherwise={!backdropUrl && sign}
          words={overlay}
        />
        {children.length > 0 && (
          <span className="qx-on-picture">
            <Icon name="images" />
            <Spell>{counted(children.length, 'slide')}</Spell>
          </span>
        )}
      </div>
      {faces.length > 0 && (
        <div className="qx-filmstrip" aria-hidden="true" onPointerLeave={() => pointAt(null)}>
          {faces.map((face) => (
            <span
              key={face.id}
              className={`${face === shown ? 'active' : ''} ${face.missing ? 'qx-missing' : ''}`.trim()}
              style={{ backgroundColor: face.fill ?? undefined }}
              onPointerEnter={() => pointAt(face.id)}
            >
              <ReadablePicture
                sources={[face.imageUrl]}
                otherwise={!face.fill && <Icon name={face.overlay ? 'font' : 'image'} />}
              />
            </span>
          ))}
          {children.length > FRAMES && <span>+{children.length - FRAMES}</span>}
        </div>
      )}
    </div>
  );
}

/**
 * Draws the music under a slideshow, either a service music package or a single track, and nothing
 * where there is neither.
 */
function Bed({ row, settings }: { readonly row: SlideRow; readonly settings: SlideshowSettings }) {
  const pool = poolOf(settings);
  const isPackage = playsServiceMusic(settings);
  const fileId = isPackage ? null : settings.background.audio.file_id;
  const read = usePlacedFile(fileId);
  // Read before the ?? below, so that this hook runs even when the track's own download answers
  // first.
  const packagePercent = usePackagePercent(pool);
  const percent = useFileDownload(fileId) ?? packagePercent;
  // While the facts haven't arrived, the music isn't taken to be away.
  const isAway = useStore(serviceMusic, ({ facts }) => facts?.issueOf(row)?.queueable ?? false);
  // A package counts as missing only while nothing of it is being fetched: at 30 per cent it is
  // shown as downloading. A track waits until its file has been read, and until then there is no
  // row.
  const bed: Omit<BedRow, 'pills'> | null = isPackage
    ? { ...packageBed(pool), missing: isAway && percent === null }
    : fileId && read
      ? trackBed(read)
      : null;
  // Stays below the hooks, which must run even when there is no row to draw.
  if (!bed) return null;
  return (
    <SlideSection
      isSound
      picture={<MusicTile src={bed.pictureUrl} />}
      percent={percent}
      missing={bed.missing}
      pills={bedPills(settings)}
      identity={
        <SlideWordsColumn
          title={<Words of={bed.title} />}
          lines={[bed.subtitle && <Words key="second" of={bed.subtitle} />]}
        />
      }
    />
  );
}

function MusicTile({ src }: { readonly src: string | null }) {
  // Without a picture, a note of the same tile class keeps the place, so the words beside it don't
  // shift.
  if (src) return <SlideTile src={src} />;
  return (
    <span className="qx-slide-tile">
      <Icon name="music" />
    </span>
  );
}

/**
 * Null both without a package and before the facts are known, which callers read as no download
 * under way.
 */
const usePackagePercent = (pool: ServiceMusicSelection | null): number | null =>
  useStore(serviceMusic, ({ facts }) => (pool && facts ? facts.percentOf(pool) : null));
