/*
 * Copies a slide into a plain record and turns such a record back into stored slides. A copy
 * carries the document along with a reference for the file in each slot, because ids alone may not
 * hold where it is pasted. Pasting validates the document, points its slots at the files that the
 * references resolve to, works out the availability, and adds the slide with the children of a
 * slideshow. All of that runs in one transaction, with the playlist's order reconciled after the
 * adding and the slide read again for the answer.
 */
import type { Columns } from '../../../shared/ipc/playlists';
import type { SlideAvailability } from '../../../shared/playlists/playlist-rows';
import { isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { fileRefs, repointing } from '../../../shared/slides/file-refs';
import { primaryFileId, project } from '../../../shared/slides/legacy/project';
import { validate } from '../../../shared/slides/validate';
import { choiceOf } from '../../../shared/values/choice';
import { isObject, ownMember, recordOf, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { NewSlide } from '../../db/slides/add-slides';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { SlideClipboard, SlideFileReference } from '../channels/ports';
import { availabilityOf } from '../issues/availability';
import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround } from '../ports';
import { projectSlide } from '../rows/slide-row';
import { existingSlide } from '../slides/existing-slide';

/** Files in the form in which the account's playlists name them, since an id means nothing once its file is deleted. */
export interface FileReferences {
  /** Null for a file that has no row here. */
  referenceFor(fileId: string): Columns | null;
  /** The file here that a reference names; null when there is none. */
  resolveFileReference(fileRef: unknown): string | null;
}

export interface SlideClipboardPorts extends Pick<PlaylistsGround, 'playlists' | 'transact'> {
  readonly files: Pick<FileRepository, 'getFilesToCheck'>;
  readonly fileExists: (path: string) => boolean;
  readonly refs: FileReferences;
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
}

/** Copies slides to other playlists as they are: one whose file is no longer here comes along, and waits for it. */
export function createSlideClipboard(ports: SlideClipboardPorts): SlideClipboard {
  const { playlists, files, transact, refs } = ports;

  // Serves the slide itself and the children of a slideshow alike, so both have the same shape
  // when they are read back. The references are keyed by slot, which is how withFilesHere finds
  // them again; a file without a row here leaves null under its slot.
  function copied({ customTitle, presenterNotes, availabilityStatus, layers }: SlideRecord): Columns {
    const references = fileRefs(layers).map(({ slot, file_id: fileId }) => [slot, refs.referenceFor(fileId)]);
    const mainFile = primaryFileId(layers);
    return {
      slide_type: project(layers).slide_type,
      custom_title: customTitle,
      presenter_notes: presenterNotes,
      availability_status: availabilityStatus,
      layers,
      file_reference: mainFile === null ? null : refs.referenceFor(mainFile),
      layer_refs: Object.fromEntries(references),
    };
  }

  /** The document with its files as this computer holds them now: one added again may have another id. */
  function withFilesHere(layers: SlideDocument, references: unknown): SlideDocument {
    // Repointing builds on the document from the step before, so several slots can change in one
    // pass. A slot whose reference resolves to nothing keeps its old id. If a slot holds id a and
    // its reference resolves to b, it ends up holding b.
    return fileRefs(layers).reduce((doc, { slot, file_id }) => {
      const here = refs.resolveFileReference(ownMember(recordOf(references), slot));
      return here === null || here === file_id ? doc : repointing(doc, slot, here);
    }, layers);
  }

  // Throws on a document that does not validate. Children pass through here too, so one bad child
  // refuses the whole paste.
  function readSlide(raw: unknown): PastedSlide {
    const copy = recordOf(raw);
    if (!isObject(copy.layers) || !validate(copy.layers).ok) throw new Error('No clipboard slide');
    const layers = withFilesHere(copy.layers, copy.layer_refs);
    // Read after the repointing, so that availability is judged by the file that the slide will
    // really name.
    const fileId = primaryFileId(layers);
    const fileRef = isObject(copy.file_reference) ? copy.file_reference : null;
    // Counts only for a slide without a main file; with one, the copied status is ignored and
    // worked out anew.
    const stored = availabilityIn(copy.availability_status);
    return {
      slide: {
        layers,
        customTitle: textOrNull(copy.custom_title),
        presenterNotes: textOrNull(copy.presenter_notes),
        availabilityStatus: fileId === null ? stored : availabilityNow(fileId, fileRef),
      },
      fileRef,
    };
  }

  // The user's own file without a row here gives missing_local at once, which keeps it off the
  // pending list in pasteSlide, as that takes nothing but missing.
  function availabilityNow(fileId: string, fileRef: Columns | null): SlideAvailability {
    const file = files.getFilesToCheck([fileId]).get(fileId) ?? null;
    if (!file && fileRef?.type === 'user_file') return 'missing_local';
    return availabilityOf(
      { fileId, file },
      'missing',
      ({ localPath }) => localPath !== null && ports.fileExists(localPath),
    );
  }

  return {
    serialiseSlideForClipboard(slideId) {
      const slide = existingSlide(playlists, slideId);
      // For a slide that is no slideshow this is false, and spreading false adds nothing, so the
      // copy then has no children key.
      const children = isSlideshow(slide.layers) && { children: playlists.getGroupChildren(slideId).map(copied) };
      return { ...copied(slide), ...children };
    },

    pasteSlide: (playlistId, clipboardSlide, position, { serviceRole = null }) =>
      transact(() => {
        // Thrown inside the transaction but ahead of any write.
        if (!playlists.getById(playlistId)) throw new Error('Playlist not found');
        const top = readSlide(clipboardSlide);
        const { children } = recordOf(clipboardSlide);
        // All children are read before the first slide is added. Children given along with a slide
        // that is no slideshow are ignored.
        const inside = isSlideshow(top.slide.layers) && Array.isArray(children) ? children.map(readSlide) : [];

        const pending: SlideFileReference[] = [];
        let slideId = '';
        playlists.addSlides(playlistId, (add) => {
          const paste = ({ slide, fileRef }: PastedSlide, place: NewSlide) => {
            const { id } = add({ ...slide, ...place });
            // A slide is pending when its file is missing and a reference says which file to
            // fetch; without a reference there is nothing to ask for.
            if (fileRef && slide.availabilityStatus === 'missing')
              pending.push({ slideId: id, slot: 'primary', fileRef });
            return id;
          };
          // The parent has to be added first, since its new id is the groupId of the children,
          // which follow in the order of the copy.
          slideId = paste(top, { position, serviceRole });
          for (const child of inside) paste(child, { groupId: slideId });
        });
        ports.reconcilePlaylistOrder(playlistId);
        // Read after the reconciling, so the answer shows the slide as it stands at the end of the
        // transaction.
        return { slide: projectSlide(existingSlide(playlists, slideId)), needsDownload: pending.length > 0, pending };
      }),
  };
}

/**
 * The reference stays beside the slide and not in it, because the slide's fields are spread
 * straight into the row that is added.
 */
interface PastedSlide {
  readonly slide: Pick<SlideRecord, 'layers' | 'customTitle' | 'presenterNotes' | 'availabilityStatus'>;
  /** Its main file. */
  readonly fileRef: Columns | null;
}

/**
 * A status outside this list, or none at all, reads as available.
 */
const availabilityIn = choiceOf(
  ['missing', 'missing_local', 'media_expired', 'removed', 'content_removed'],
  'available',
);
