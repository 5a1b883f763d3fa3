/*
 * Heads the slideshow panel with a title and the length of a round, and warns of what is wrong
 * with it. The title hook is shared with the title field, which calls it with null to learn the
 * name used without a custom title. Both the title and the warning draw on the playlists state,
 * the placed files and the service music, so they change as those do.
 */
import { useStore } from 'zustand';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import {
  musicEntryTitle,
  slideshowBackdrop,
  slideshowWords,
} from '../../../../../../shared/playlists/editor/slideshow-card';
import { childSeconds } from '../../../../../../shared/playlists/editor/slideshow-length';
import { poolOf } from '../../../../../../shared/slides/slideshow/healed-settings';
import { counted } from '../../../../../../shared/words/counted';
import { durationWords } from '../../../../../../shared/words/duration-words';
import type { Wording } from '../../../../../../shared/words/wording';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Words } from '../../../../kit/faces/words';
import { PanelHead } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../../playlists/editor';
import { usePlacedFile, useSlideshowIssue } from '../../../playlists/placed-files';
import { serviceMusic } from '../../../playlists/service-music';
import { useOpenSlideshow } from './open-slideshow';

/** What the slideshow is called, and how long a round of it takes. */
export function SlideshowHead() {
  const { row, children, settings, isEntry } = useOpenSlideshow();
  const { closePanel } = usePlaylistsStore();
  const title = useSlideshowTitle(row.custom_title);
  // Starts from 0, so an empty slideshow adds up without a special case. Children of 10, 10 and 45
  // seconds make 65 per cycle.
  const seconds = children.reduce((total, child) => total + childSeconds(child, settings), 0);
  const summary =
    children.length === 0
      ? 'No slides yet'
      : `${counted(children.length, 'slide')} · ${durationWords(seconds)} per cycle`;
  // An entry shows neither the icon nor the summary, since a count of slides is only told for a
  // real slideshow.
  return (
    <PanelHead
      icon={isEntry ? undefined : 'images'}
      title={<Words of={title} />}
      summary={!isEntry && <Spell>{summary}</Spell>}
      onClose={closePanel}
    />
  );
}

/** As on its card; without a title of its own it goes by what it shows or plays. */
export function useSlideshowTitle(customTitle: SlideRow['custom_title']): Wording {
  const { row, children, settings, isEntry } = useOpenSlideshow();
  const { type, file_id } = settings.background.visual;
  // Only a picture or a video has a file to look up; for other backgrounds the hook runs with
  // null.
  const read = usePlacedFile(type === 'image' || type === 'video' ? file_id : null);
  const musicTitle = usePlaylists(({ slides }) => musicEntryTitle(slides, row));
  // While the file has not been found, its empty value is passed on as the backdrop, and the title
  // is worked out without it.
  const backdrop = read && slideshowBackdrop(settings, read);
  const facts = { isEntry, hasSlides: children.length > 0, musicTitle };
  // The title comes from the argument and not from `row`, which is what lets a caller ask for the
  // name without a custom one.
  return slideshowWords({ custom_title: customTitle }, settings, backdrop, facts).title;
}

/** What keeps it from playing as it should. */
export function Issues() {
  const { row, children, settings } = useOpenSlideshow();
  // That one is empty which was made just now is no fault.
  const isNew = usePlaylists(({ freshlyCreatedId }) => freshlyCreatedId === row.id);
  const facts = useStore(serviceMusic, (state) => state.facts);
  // Null until the music facts are there. It decides only whether the download button is offered;
  // the text of the notice comes from `useSlideshowIssue`.
  const music = facts?.issueOf(row) ?? null;
  const pool = poolOf(settings);
  const line = useSlideshowIssue(row, children);
  // Stands below the last hook, so that the same hooks run on each render. A slideshow made just
  // now shows no notice at all, whatever the line says.
  if (!line || isNew) return null;
  // The button needs both a queueable issue and a pool, as `download` is called with that pool.
  return (
    <div className="qx-notice qx-offer qx-tone-warning" role="alert">
      <Icon name="triangle-exclamation" />
      <div className="qx-row-words">
        <div>
          <Spell>{line}</Spell>
        </div>
        {music?.queueable && pool && (
          <span className="qx-actions">
            <Button variant="warning" size="sm" onClick={() => void facts?.download(pool)}>
              <Icon name="arrow-down" />
              <Spell>Download music</Spell>
            </Button>
          </span>
        )}
      </div>
    </div>
  );
}
