import type { MediaRequest, MediaResponse } from '../../../desktop/types';
import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import { targetOf } from './address';
import { mediaTypeOf, SONG_MEMBER_TYPE } from './media-types';

/** What is known of a held file. A song package's path is its folder. */
export interface MediaRow {
  readonly localPath: string | null;
  readonly status: string | null;
  /** Without a dot. */
  readonly extension: string | null;
}

export interface MediaRoutePorts {
  getById(fileId: string): MediaRow | null;
  /** Finds a member by the id that the package gives it, never by a path. */
  songMember(packageFolder: string, member: string): { readonly path: string } | null;
  /** Streams a file, or the range of it that the request asks for; 404 when there is none, 416 for a range beyond its end. */
  fetchFile(path: string, request: MediaRequest): Promise<MediaResponse>;
  /** Whether a window has the file in play, so that its bytes are there even after it was deleted. */
  isOpen(path: string): boolean;
  readonly log: Log;
}

interface Playable {
  readonly path: string;
  /** Null as the file's own name tells it. */
  readonly type: string | null;
}

/** Streams finished downloads to the windows, and the byte ranges with which a media element seeks. */
export function createMediaRoute({ getById, songMember, fetchFile, isOpen, log }: MediaRoutePorts) {
  /** What was served, by file and member: deleted on air, it plays to its end. */
  const served = new Map<string, Playable>();

  const notFound = (reason: FieldEventsCarrying<{ fileId: string }>, fileId: string): MediaResponse => {
    log.warn(reason, { fileId });
    return { status: 404, headers: {}, body: null };
  };

  function fileOf({ localPath, extension }: MediaRow, member: string | null): Playable | null {
    if (member === null) return localPath === null ? null : { path: localPath, type: mediaTypeOf(extension) };
    const held = localPath === null ? null : songMember(localPath, member);
    return held && { path: held.path, type: SONG_MEMBER_TYPE };
  }

  async function serve(request: MediaRequest): Promise<MediaResponse> {
    const { fileId, member } = targetOf(request.url);
    const address = JSON.stringify([fileId, member]);
    const row = fileId === '' ? null : getById(fileId);
    const before = served.get(address);
    // The row of a deleted file stays while a slide names it.
    const isDeleted = !row || row.status === 'removed';
    const onAir = isDeleted && before && isOpen(before.path) ? before : null;
    // A download in flight has a row too, and half a file must never reach the projector.
    const isHere = row?.status === 'completed' && row.localPath !== null;
    if (!onAir && !isHere) return notFound('media.stream.not-found', fileId);

    const file = onAir ?? (row && fileOf(row, member));
    const answer = file && (await fetchPart(file.path, request, file.type));
    if (!answer || answer.status === 404) {
      return notFound(member === null ? 'media.stream.file-missing' : 'media.stream.song-file-not-found', fileId);
    }
    served.set(address, file);
    return answer;
  }

  async function fetchPart(path: string, { url, headers }: MediaRequest, type: string | null): Promise<MediaResponse> {
    const { range: asked, ...others } = headers;
    const range = firstRange(asked);
    const answer = await fetchFile(path, { url, headers: range ? { ...others, range } : others });
    // A media element gives up on a refused range, and takes the whole file well.
    if (answer.status === 416) return fetchPart(path, { url, headers: others }, type);
    return type === null ? answer : { ...answer, headers: { ...answer.headers, 'content-type': type } };
  }

  return async (request: MediaRequest): Promise<MediaResponse> => {
    try {
      return await serve(request);
    } catch (failure) {
      log.error('media.stream.error', {
        fileId: targetOf(request.url).fileId,
        error: failure instanceof Error ? failure.name : typeof failure,
        message: reasonOf(failure),
      });
      throw failure;
    }
  };
}

/** Of a list of ranges the first; any other header asks for the whole file. */
const firstRange = (header = ''): string | undefined => /bytes=\d+-\d*/.exec(header)?.[0];
