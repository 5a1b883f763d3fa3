import { PLAYLIST_RULES_COPY } from '../../../shared/customer-copy/playlists';
import { isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import type { ServiceRole } from '../../../shared/slides/service-role';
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
import { bookend, type RunningOrder, withInserted } from './order/running-order';
import { type SlideRecord, slideRecord } from './slide-reads';
import type { SlideStore } from './slide-store';

/** Where a new slide goes, and what its row says beside the document. */
export interface NewSlide {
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

/** A document, or else the slide that plays a file. */
export interface SlideContent {
  readonly layers?: SlideDocument | null;
  readonly fileId?: string | null;
}

export interface CloneOptions {
  readonly targetPlaylistId: string;
  readonly position?: number | null;
  /** Left out, each of these stays as it is on the slide. */
  readonly groupIdOverride?: string | null;
  readonly serviceRoleOverride?: string | null;
  readonly availabilityOverride?: SlideRow['availabilityStatus'];
}

interface InPlaylist {
  readonly playlistId: string;
}

/** Each answers the slide as it is stored, or fails with the reason and stores nothing. */
export interface SlideAdds {
  addSlide(slide: InPlaylist & NewSlide & SlideContent): SlideRecord;
  /**
   * Adds many slides to one playlist, all or none. Their order is read once: added one by one, each of a copy's or a
   * pull's slides would read all those before it. `fill` changes the order by `add` alone.
   */
  addSlides(playlistId: string, fill: (add: (slide: NewSlide & SlideContent) => SlideRecord) => void): void;
  addGroupSlide(slide: InPlaylist & Omit<NewSlide, 'groupId'> & SlideshowSlots): SlideRecord;
  addBackgroundSlide(slide: InPlaylist & NewSlide & CardSlots): SlideRecord;
  /** The copy has no server id, and its file and length are those of this computer. A whole playlist goes by `addSlides`. */
  cloneSlide(slideId: string, options: CloneOptions): SlideRecord;
}

type Insert = (slide: NewSlide, document: SlideDocument) => SlideRecord;

export function createSlideAdds({ db, clock, ids, reads, positions, stamps, fileOf }: SlideStore): SlideAdds {
  function inserting<Answer>(playlistId: string, fill: (insert: Insert) => Answer): Answer {
    return db.transaction(() => {
      let order = positions.orderOf(playlistId);
      const answer = fill((slide, document) => {
        const { position = null, groupId = null, skipRoleRules = false } = slide;
        const serviceRole = readServiceRole(slide.serviceRole);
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
        order = withInserted(order, row);
        return slideRecord(row);
      });
      stamps.recount(playlistId);
      return answer;
    });
  }

  const insertOne = (playlistId: string, slide: NewSlide, document: SlideDocument) =>
    inserting(playlistId, (insert) => insert(slide, document));

  const documentOf = ({ layers, fileId = null }: SlideContent) =>
    layers ?? documentForFile(fileId, (fileId && fileOf(fileId)?.mediaType) || null);

  return {
    addSlide: (slide) => insertOne(slide.playlistId, slide, documentOf(slide)),
    addSlides: (playlistId, fill) =>
      inserting(playlistId, (insert) => fill((slide) => insert(slide, documentOf(slide)))),
    addGroupSlide: (slide) => insertOne(slide.playlistId, { ...slide, groupId: null }, documentForSlideshow(slide)),
    addBackgroundSlide: (slide) => insertOne(slide.playlistId, slide, documentForCard(slide, Boolean(slide.groupId))),

    cloneSlide(slideId, { targetPlaylistId, position = null, ...overrides }) {
      const source = reads.getSlide(slideId);
      if (!source) throw new Error('Source slide not found');
      const { customTitle, presenterNotes, layers } = source;
      const {
        groupIdOverride: groupId = source.groupId,
        serviceRoleOverride = source.serviceRole,
        availabilityOverride: availabilityStatus = source.availabilityStatus,
      } = overrides;
      const serviceRole = groupId === null ? serviceRoleOverride : null;
      const copy = { position, groupId, serviceRole, customTitle, presenterNotes, availabilityStatus };
      return insertOne(targetPlaylistId, copy, layers);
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
