import { type Log, reasonOf } from '../../../shared/log';
import { targetOf } from './address';
import { mediaTypeOf, SONG_MEMBER_TYPE } from './media-types';
import { type ByteRange, requestedRange } from './requested-range';

/** What is known of a held file. A song package's path is its folder. */
export interface MediaRow {
  readonly localPath: string | null;
  readonly status: string;
  /** Without a dot. */
  readonly extension: string | null;
}

export interface OpenFile {
  readonly size: number;
  /** Must be called once: the file closes when the stream has ended or is destroyed. */
  read(range: ByteRange | null): NodeJS.ReadableStream;
}

export interface MediaRoutePorts {
  getById(fileId: string): MediaRow | null;
  /** Finds a member by the id that the package gives it, never by a path. */
  songMember(packageFolder: string, member: string): { readonly path: string } | null;
  /** Answers null when there is no file. */
  openFile(path: string): Promise<OpenFile | null>;
  readonly log: Log;
}

interface Request {
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
}

interface Response {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: NodeJS.ReadableStream | null;
}

/** Streams finished downloads to the windows, and the byte ranges with which a media element seeks. */
export function createMediaRoute({ getById, songMember, openFile, log }: MediaRoutePorts) {
  const notFound = (reason: string, fileId: string): Response => {
    log.warn(reason, { fileId });
    return { status: 404, headers: {}, body: null };
  };

  async function serve({ url, headers }: Request): Promise<Response> {
    const { fileId, member } = targetOf(url);
    const row = fileId === '' ? null : getById(fileId);
    // A download in flight has a row too, and half a file must never reach the projector.
    if (!row || row.localPath === null || row.status !== 'completed') return notFound('media.stream.not-found', fileId);

    if (member === null) {
      const file = await openFile(row.localPath);
      return file ? answer(file, headers, mediaTypeOf(row.extension)) : notFound('media.stream.file-missing', fileId);
    }
    const held = songMember(row.localPath, member);
    const file = held && (await openFile(held.path));
    return file ? answer(file, headers, SONG_MEMBER_TYPE) : notFound('media.stream.song-file-not-found', fileId);
  }

  return async (request: Request): Promise<Response> => {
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

function answer(file: OpenFile, requestHeaders: Request['headers'], type: string): Response {
  const range = requestedRange(requestHeaders.range, file.size);
  const length = range ? range.end - range.start + 1 : file.size;
  const headers = { 'Content-Type': type, 'Content-Length': String(length), 'Accept-Ranges': 'bytes' };
  const body = file.read(range);
  if (!range) return { status: 200, headers, body };
  // A media element takes a 200 to a ranged request for a source that can't seek.
  return {
    status: 206,
    headers: { ...headers, 'Content-Range': `bytes ${range.start}-${range.end}/${file.size}` },
    body,
  };
}
