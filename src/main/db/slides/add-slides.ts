import { PLAYLIST_RULES_COPY } from '../../../shared/customer-copy/playlist-rules';
import type { ServiceRole } from '../../../shared/playlists/playlist-rows';
import { isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { choiceOf } from '../../../shared/values/choice';
import { playlistSlides, type SlideRow } from '../schema';
import { insertInto } from '../table';
import { documentCells, storableDocument } from './document/document-cells';
import {
  type CardSlots,
  documentForCard,
  documentForFile,
  documentForSlideshow,
  type SlideshowSlots,
} from './document/new-document';
import { resolveInsertPosition } from './order/insert-position';
import { bookend, type RunningOrder } from './order/running-order';
import { type SlideRecord, slideRecord } from './slide-reads';
import type { SlideStore } from './slide-store';

/** Where a new slide goes, and what its row says beside the document. */
export interface NewSlide {
  readonly playlistId: string;
  /** Left out, it comes last: in its slideshow, or before the post-service element. */
  readonly position?: number | null;
  /** The slideshow that it goes into. */
  readonly groupId?: string | null;
  /** A word that is no role gives none. */
  readonly serviceRole?: string | null;
  /** Takes the position and the role as they are given, as a pull does. */
  readonly skipRoleRules?: boolean;
  readonly customTitle?: string | null;
  readonly presenterNotes?: string | null;
  readonly availabilityStatus?: SlideRow['availabilityStatus'];
}

export interface CloneOptions {
  readonly targetPlaylistId: string;
  readonly position?: number | null;
  /** Left out, each of these stays as it is on the slide. */
  readonly groupIdOverride?: string | null;
  readonly serviceRoleOverride?: string | null;
  readonly availabilityOverride?: SlideRow['availabilityStatus'];
}

/** Each answers the slide as it is stored, or fails with the reason and stores nothing. */
export interface SlideAdds {
  /** Adds a document, or else the slide that plays a file. */
  addSlide(slide: NewSlide & { readonly layers?: SlideDocument | null; readonly fileId?: string | null }): SlideRecord;
  addGroupSlide(slide: Omit<NewSlide, 'groupId'> & SlideshowSlots): SlideRecord;
  addBackgroundSlide(slide: NewSlide & CardSlots): SlideRecord;
  /** The copy has no server id, and its file and length are those of this computer. */
  cloneSlide(slideId: string, options: CloneOptions): SlideRecord;
}

export function createSlideAdds({ db, clock, ids, reads, positions, stamps, fileOf }: SlideStore): SlideAdds {
  function insert(slide: NewSlide, document: SlideDocument): SlideRecord {
    const { playlistId, position = null, groupId = null, skipRoleRules = false } = slide;
    const serviceRole = readServiceRole(slide.serviceRole);
    return db.transaction(() => {
      const order = positions.orderOf(playlistId);
      if (serviceRole && !skipRoleRules) assertRoleInsertable(serviceRole, groupId, order);
      if (groupId !== null) assertSlideshow(reads.getSlide(groupId), playlistId, document);
      const row: SlideRow = {
        id: ids.generateLocalId(),
        serverId: null,
        playlistId,
        position: resolveInsertPosition(order, { position, groupId, serviceRole, skipRoleRules }),
        groupId,
        serviceRole,
        customTitle: slide.customTitle ?? null,
        presenterNotes: slide.presenterNotes ?? null,
        availabilityStatus: slide.availabilityStatus ?? 'available',
        lastAvailabilityCheck: null,
        createdAt: clock(),
        ...documentCells(storableDocument(document), fileOf),
        songResetAt: null,
        songUpgradeRequestedAt: null,
      };
      positions.open(playlistId, row.position);
      db.statement<[SlideRow]>(insertInto(playlistSlides, row)).run(row);
      stamps.recount(playlistId);
      return slideRecord(row);
    });
  }

  return {
    addSlide: ({ layers, fileId = null, ...slide }) =>
      insert(slide, layers ?? documentForFile(fileId, (fileId && fileOf(fileId)?.mediaType) || null)),

    addGroupSlide: (slide) => insert({ ...slide, groupId: null }, documentForSlideshow(slide)),

    addBackgroundSlide: (slide) => insert(slide, documentForCard(slide, Boolean(slide.groupId))),

    cloneSlide(slideId, { targetPlaylistId, position = null, ...overrides }) {
      const source = reads.getSlide(slideId);
      if (!source) throw new Error('Source slide not found');
      const { customTitle, presenterNotes, layers } = source;
      const {
        groupIdOverride: groupId = source.groupId,
        serviceRoleOverride: serviceRole = source.serviceRole,
        availabilityOverride: availabilityStatus = source.availabilityStatus,
      } = overrides;
      const placed = {
        playlistId: targetPlaylistId,
        position,
        groupId,
        serviceRole: groupId === null ? serviceRole : null,
      };
      return insert({ ...placed, customTitle, presenterNotes, availabilityStatus }, layers);
    },
  };
}

const readServiceRole = choiceOf(['pre', 'post'], null);

function assertRoleInsertable(role: ServiceRole, groupId: string | null, order: RunningOrder): void {
  if (groupId !== null) throw new Error(PLAYLIST_RULES_COPY.roleOnSlideshowChild);
  if (bookend(order, role)) throw new Error(`This playlist already has a ${role}-service element`);
}

function assertSlideshow(parent: SlideRecord | null, playlistId: string, document: SlideDocument): void {
  if (!parent) throw new Error('Slideshow parent not found');
  if (parent.playlistId !== playlistId || !isSlideshow(parent.layers)) {
    throw new Error('group_id must reference a slideshow parent');
  }
  if (isSlideshow(document)) throw new Error('A slideshow cannot be nested inside another slideshow');
}
