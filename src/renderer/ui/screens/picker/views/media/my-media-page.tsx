/*
 * Builds the page of the operator's own files: import by button or drop, the setting for copies,
 * and the library with search and two views. The page creates both stores once and gives them to
 * its parts through MediaContext. Its effects load the files, let the copies store follow along,
 * and have the unsaved files counted again when the list changes. The library then filters the
 * loaded list by the picker's query and draws each item in full only when it is near the visible
 * part.
 */
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { Button } from '../../../../kit/controls/button';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { ConfirmDialog } from '../../../../kit/dialogs/confirm-dialog';
import { DropZone } from '../../../../kit/drops/drop-zone';
import { useNearView } from '../../../../kit/near-view';
import { useRendererLog } from '../../../../window/renderer-log';
import { useShellApi } from '../../../../window/shell-api';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { emptyNote } from '../../facts/media/keep-copy';
import { findMedia, mediaName } from '../../facts/media/my-media';
import { createKeepCopy } from '../../state/keep-copy';
import { createMyMedia } from '../../state/my-media';
import { usePicker, useQuery } from '../picker-context';
import { Nothing, PickerPage, PickerSearch, Reading } from '../picker-page';
import { AboutButton } from './about-button';
import { KeepCopySetting } from './keep-copy-setting';
import { MediaCard } from './media-card';
import { MediaContext, type OpenMedia, useCopies, useMedia, useOpenMedia } from './media-context';
import type { MediaProps } from './media-parts';
import { MediaRow } from './media-row';

/** The operator's own pictures, films and sounds. */
export function MyMediaPage() {
  const picker = usePicker();
  const api = useShellApi();
  const log = useRendererLog();
  // The initializer runs for the first render only, so both stores keep their state as long as the
  // page is mounted. Media must be made first: the copies store gets its load as filesMoved, to
  // have the list read anew.
  const [open] = useState((): OpenMedia => {
    const media = createMyMedia({ api, picker, log });
    return { media, copies: createKeepCopy({ api, filesMoved: media.load }) };
  });
  const { media, copies } = open;
  // Questions from the media store have a store of their own; the dialog at the end of the page
  // shows them and sends the answer back to it.
  const question = useStore(media.question.state);
  // The void keeps the promise from being returned, since React takes what an effect returns for
  // its cleanup.
  useEffect(() => void media.load(), [media]);
  // Here the result is returned on purpose: it is the cleanup that React runs when the page goes.
  useEffect(() => copies.follow(), [copies]);
  // A file that comes, goes or is found again changes how many aren't saved.
  useEffect(
    () =>
      media.state.subscribe((now, before) => {
        // Compares the lists by reference, so a change of view or of the name being edited causes
        // no new count as long as the list stays the same object. A change to the files must
        // therefore put a new list in the state, not alter the old one.
        if (now.media !== before.media) void copies.countUnsaved();
      }),
    [media, copies],
  );
  return (
    <MediaContext value={open}>
      <DropZone
        noun="file"
        text="Each file becomes a slide and stays in My Media."
        busyTitle="Importing files…"
        onDrop={media.drop}
      >
        <PickerPage>
          <div className="qx-file-status">
            <Button variant="ghost" onClick={() => void media.importFiles()}>
              <Icon name="file-import" />
              <Spell>Import files</Spell>
            </Button>
            <AboutButton />
          </div>
          <KeepCopySetting />
          <Library />
        </PickerPage>
      </DropZone>
      <ConfirmDialog prompt={question} onAnswer={media.question.answer} />
    </MediaContext>
  );
}

/**
 * Null and empty are different answers here: null is a list that hasn't been read yet, and an
 * empty one invites to import. The note for the empty library depends on whether copies are kept,
 * which counts as no while the setting is unknown.
 */
function Library() {
  const media = useMedia((state) => state.media);
  const view = useMedia((state) => state.view);
  const isCopied = useCopies(({ setting }) => setting?.on ?? false);
  const query = useQuery();
  if (!media) return <Reading />;
  if (media.length === 0) {
    return (
      <div className="qx-empty">
        <Icon name="photo-film" />
        <strong>
          <Spell>Import your own images, videos, and audio files</Spell>
        </strong>
        <p>
          <Spell>{emptyNote(isCopied)}</Spell>
        </p>
      </div>
    );
  }
  // The search row is drawn even if nothing matches, or the query that emptied the list couldn't
  // be changed.
  const found = findMedia(media, query);
  return (
    <>
      <div className="qx-search-row">
        <PickerSearch label="Search media" placeholder="Search media..." />
        <ViewPills />
      </div>
      {found.length === 0 ? (
        <Nothing words="No matching media" />
      ) : (
        <div className={view === 'list' ? 'qx-rows' : undefined}>
          {found.map((item, index) => (
            <Item key={item.file_id} item={item} isList={view === 'list'} startsNear={index < FIRST_SEEN} />
          ))}
        </div>
      )}
    </>
  );
}

/**
 * Items with index 0 to 11 start near and are drawn in full at once; from index 12 on they start
 * as placeholders.
 */
const FIRST_SEEN = 12;

/** Of a parish's thousands of files the panel shows a dozen; the others keep their place until somebody comes near. */
function Item({ item, isList, startsNear }: MediaProps & { readonly isList: boolean; readonly startsNear: boolean }) {
  // Points to the placeholder only. The row or card that replaces it doesn't take the ref.
  const place = useRef<HTMLDivElement>(null);
  const isNear = useNearView(place, startsNear);
  if (isNear) return isList ? <MediaRow item={item} /> : <MediaCard item={item} />;
  return (
    <div ref={place} className={isList ? 'qx-media-far' : 'qx-media-far qx-media-far-card'}>
      {mediaName(item)}
    </div>
  );
}

/**
 * The value that is kept in the state, then the word on the pill. Library compares with 'list' and
 * draws cards for the other value.
 */
const VIEWS = [
  ['list', 'List'],
  ['previews', 'Previews'],
] as const;

/**
 * The view is held in the media store and not here, because Library needs it too.
 */
function ViewPills() {
  const { media } = useOpenMedia();
  const view = useMedia((state) => state.view);
  const spell = useSpell();
  return (
    <TabPills ariaLabel={spell('My Media view')}>
      {VIEWS.map(([value, words]) => (
        <TabPill key={value} active={value === view} ariaPressed={value === view} onClick={() => media.show(value)}>
          <Spell>{words}</Spell>
        </TabPill>
      ))}
    </TabPills>
  );
}
