export interface MediaRequest {
  readonly url: string;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
}

export interface MediaResponse {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  /** Read as the page takes it, and destroyed when the page stops asking. */
  readonly body: NodeJS.ReadableStream | Uint8Array | null;
}

export interface DesktopMedia {
  /** Before ready: the pages may use this scheme where they set a source. */
  registerScheme(scheme: string): void;
  handle(scheme: string, answer: (request: MediaRequest) => Promise<MediaResponse>): void;
  /** Answers with a file, or with the part of it that the request asks for; 404 when there is no such file. */
  file(path: string, request: MediaRequest): Promise<MediaResponse>;
  /** Whether a page has played the file lately: it is still open then, and can be played on though it may be gone. */
  isOpen(path: string): boolean;
}
