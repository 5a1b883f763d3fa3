/** What is asked of the desktop shell's client: the system's certificates and proxy settings, no cookies and no cache. */
export interface HttpClient {
  request(request: {
    readonly method: string;
    readonly url: string;
    readonly headers: Readonly<Record<string, string>>;
    readonly body?: string | Uint8Array | NodeJS.ReadableStream;
    readonly redirect: 'follow' | 'manual';
    readonly signal: AbortSignal;
  }): Promise<HttpResponse>;
  /** Every address of a host. */
  resolveHost(host: string): Promise<readonly string[]>;
}

export interface HttpResponse {
  readonly status: number;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
  readonly body: NodeJS.ReadableStream;
}

/** Arms a timer and answers how to stop it. */
export type ArmTimer = (ms: number, run: () => void) => () => void;
