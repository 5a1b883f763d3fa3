import { createHash } from 'node:crypto';

/** A sign-in that is out in the browser. */
export interface PendingAuth {
  /** Proves to the token endpoint that whoever brings the code also asked for it. */
  readonly codeVerifier: string;
  /** Proves to this application that a callback is the answer to its own question. */
  readonly state: string;
  readonly startedAt: number;
  readonly intent: SignInIntent;
}

export type SignInIntent = 'login' | 'signup';

export interface OAuthEndpoints {
  readonly authUrl: string;
  readonly tokenUrl: string;
  readonly clientId: string;
  readonly redirectUri: string;
}

const OAUTH_SCOPES = [
  'customer:profile:read',
  'customer:library:read',
  'customer:orders:read',
  'customer:player:read',
  'customer:player:write',
];

/** The bytes must be cryptographically random. */
export function createPendingAuth(
  randomBytes: (size: number) => Uint8Array,
  startedAt: number,
  intent: SignInIntent,
): PendingAuth {
  const randomText = (size: number) => Buffer.from(randomBytes(size)).toString('base64url');
  return { codeVerifier: randomText(32), state: randomText(16), startedAt, intent };
}

const codeChallenge = (verifier: string): string => createHash('sha256').update(verifier).digest('base64url');

/** The page that the browser opens; throws when the brand configuration lacks a part of it. */
export function buildAuthorizeUrl(
  { authUrl, clientId, redirectUri }: Omit<OAuthEndpoints, 'tokenUrl'>,
  { codeVerifier, state, intent }: PendingAuth,
): string {
  if (!authUrl || !clientId || !redirectUri) {
    const parts = `authUrl=${Boolean(authUrl)}, clientId=${Boolean(clientId)}, redirectUri=${Boolean(redirectUri)}`;
    throw new Error(`OAuth config incomplete — ${parts}, scopes=${OAUTH_SCOPES.length}`);
  }
  const url = new URL(authUrl);
  const parameters = {
    response_type: 'code',
    client_id: clientId,
    redirect_uri: redirectUri,
    scope: OAUTH_SCOPES.join(' '),
    state,
    code_challenge: codeChallenge(codeVerifier),
    code_challenge_method: 'S256',
    ...(intent === 'signup' ? { prompt: 'signup' } : {}),
  };
  for (const [name, value] of Object.entries(parameters)) url.searchParams.set(name, value);
  return url.href;
}
