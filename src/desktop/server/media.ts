import { fileURLToPath } from 'node:url';
import type { DesktopMedia, MediaRequest, MediaResponse } from '../types';
import { respondWithFile } from './file-response';
import { playableTypeOf } from './media-types';
import { createOpenFiles } from './open-files';

/** What pages load by `file:` addresses and by the application's own schemes. */
export interface Media extends DesktopMedia {
  readonly schemes: readonly string[];
  /** Answers a request for `/~media/<scheme>/<the rest of the address, as one part>`. */
  respond(path: string, headers: MediaRequest['headers']): Promise<MediaResponse>;
}

/**
 * A browser keeps six connections to a host, and one whose player has enough for now stays taken: six playing files
 * would leave nothing for the seventh, nor for any other request. An answer this short always ends by itself, since
 * the browser's own buffers hold the rest of it.
 */
const PLAYER_BYTES = 1024 * 1024;

export function createMedia(): Media {
  const handlers = new Map<string, (request: MediaRequest) => Promise<MediaResponse>>();
  const schemes: string[] = [];
  const openFiles = createOpenFiles();
  handlers.set('file', respondWithPlayableFile);

  /** Never a document, a script or data: a page shows and plays what the operator's disk holds, and reads nothing. */
  async function respondWithPlayableFile({ url, headers }: MediaRequest): Promise<MediaResponse> {
    const type = playableTypeOf(new URL(url).pathname);
    return type ? respond(fileURLToPath(url), type, headers) : { status: 403, headers: {}, body: null };
  }

  function respond(path: string, type: string, headers: MediaRequest['headers']): Promise<MediaResponse> {
    if (!isPlayer(headers)) return respondWithFile(path, type, headers);
    const goesOn = !/^bytes=0-/.test(headers.range ?? 'bytes=0-');
    return respondWithFile(path, type, headers, (file) => openFiles.open(file, { goesOn }));
  }

  return {
    schemes,
    registerScheme: (scheme) => void schemes.push(scheme),
    handle: (scheme, answer) => void handlers.set(scheme, answer),
    file: (path, { headers }) => respond(path, playableTypeOf(path) ?? 'application/octet-stream', headers),
    isOpen: openFiles.has,
    async respond(path, headers) {
      const [, , scheme = '', rest = ''] = path.split('/');
      const handler = handlers.get(scheme);
      if (!handler) return { status: 404, headers: {}, body: null };
      return handler({ url: `${scheme}://${decodeURIComponent(rest)}`, headers: forPlayer(headers) });
    },
  };
}

function forPlayer(headers: MediaRequest['headers']): MediaRequest['headers'] {
  const start = /^bytes=(\d+)-$/.exec(headers.range ?? '')?.[1];
  if (!isPlayer(headers) || start === undefined) return headers;
  return { ...headers, range: `bytes=${start}-${Number(start) + PLAYER_BYTES - 1}` };
}

function isPlayer(headers: MediaRequest['headers']): boolean {
  return headers['sec-fetch-dest'] === 'audio' || headers['sec-fetch-dest'] === 'video';
}
