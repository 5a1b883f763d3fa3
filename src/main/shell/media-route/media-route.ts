import type { MediaRequest, MediaResponse } from '../../../desktop/types';
import { type FieldEventName, type Log, reasonOf } from '../../../shared/log';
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

/** Streams finished downloads to the windows, and the byte ranges with which a media element seeks. */
export function createMediaRoute({ getById, songMember, fetchFile, isOpen, log }: MediaRoutePorts) {
  /** Of each file served, what was known of it then. */
  const served = new Map<string, MediaRow & { readonly localPath: string }>();

  /** A download in flight has a row too, and half a file must never reach the projector. */
  function playableRow(fileId: string) {
    const row = fileId === '' ? null : getById(fileId);
    if (row && row.localPath !== null && row.status === 'completed') {
      const playable = { ...row, localPath: row.localPath };
      served.set(fileId, playable);
      return playable;
    }
    // Deleted on air, it plays to its end.
    const before = row ? undefined : served.get(fileId);
    return before && isOpen(before.localPath) ? before : null;
  }

  const notFound = (reason: FieldEventName, fileId: string): MediaResponse => {
    log.warn(reason, { fileId });
    return { status: 404, headers: {}, body: null };
  };

  async function serve(request: MediaRequest): Promise<MediaResponse> {
    const { fileId, member } = targetOf(request.url);
    const row = playableRow(fileId);
    if (!row) return notFound('media.stream.not-found', fileId);

    if (member === null) {
      const answer = await fetchPart(row.localPath, request, mediaTypeOf(row.extension));
      return answer.status === 404 ? notFound('media.stream.file-missing', fileId) : answer;
    }
    const held = songMember(row.localPath, member);
    const answer = held && (await fetchPart(held.path, request, SONG_MEMBER_TYPE));
    return answer && answer.status !== 404 ? answer : notFound('media.stream.song-file-not-found', fileId);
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
