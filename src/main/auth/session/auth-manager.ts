import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { FOREIGN_ANSWER, isCertificateErrorCode } from '../../../shared/network/failure-codes';
import { numberOrNull, recordOf, textOrNull } from '../../../shared/values/json';
import type { HttpAnswer, HttpError, HttpRequest } from '../../utils/http';
import { serviceAnswerOf } from '../../utils/service-answer';
import { postForm } from '../token-endpoint';
import { logOrigin, normaliseOrigin } from './api-origin';
import { AuthError } from './auth-error';
import { createRefreshLadder } from './refresh-ladder';
import { createRefreshRefusals, nextAttempt } from './refresh-refusals';
import type { SessionRepository, StoredCredentials } from './session-repository';
import { tokenHint } from './token-fingerprint';

/** The one authority on who is signed in, and the keeper of the tokens, which it renews before they run out. */
export interface AuthManager {
  /** At launch. */
  init(): void;
  /** Takes up what could not be opened at `init`, unless somebody has signed in meanwhile. */
  rehydrate(): void;
  setTokens(tokens: TokenTriple): void;
  /** Names the service that the tokens are good for; those of another one are forgotten. */
  setEnvironment(environment: AuthEnvironment): void;
  /** Answers false when the disk still holds the tokens: the next launch would find them. */
  clearTokens(): boolean;
  isAuthenticated(): boolean;
  /** The listener may be told "signed-in" twice in a row, when a new sign-in cures an expired session. */
  onAuthStateChanged(listener: (state: AuthState) => void): () => void;
  storedAccessToken(): string | null;
  /** Settles when a token is held that is good for a while; rejects with an `AuthError`. */
  ensureValidToken(options?: { readonly force?: boolean }): Promise<void>;
  /** Never rejects. */
  refreshIfNearlyStale(): Promise<void>;
  getCredentials(): Promise<{ readonly accessToken: string; readonly apiBaseUrl: string | null }>;
  environment(): { readonly [Field in keyof AuthEnvironment]: string | null };
  /** Asks the operator to sign in again, once until somebody has. */
  emitSessionExpired(): void;
}

export type AuthState = 'signed-in' | 'signed-out';

export interface TokenTriple {
  readonly accessToken: string;
  readonly refreshToken: string;
  /** Milliseconds since 1970. */
  readonly expiresAt: number;
}

export interface AuthEnvironment {
  readonly apiBaseUrl: string;
  readonly tokenUrl: string;
  readonly clientId: string;
}

export interface AuthManagerPorts {
  readonly repository: SessionRepository;
  readonly request: HttpRequest;
  push(channel: 'auth:tokens-updated' | 'auth:session-expired' | 'auth:refresh-exhausted'): void;
  now(): number;
  delay(ms: number): Promise<void>;
  readonly log: Log;
}

/** A token with more than this left is good enough for a request. */
const REFRESH_WITHIN_MS = 300_000;
const SECOND_TRY_AFTER_MS = 500;
const TOKEN_REFUSAL = /^(invalid|unauthorized|unsupported)_/;

const NOTHING = { accessToken: null, refreshToken: null, expiresAt: null };

export function createAuthManager({ repository, request, push, now, delay, log }: AuthManagerPorts): AuthManager {
  const refusals = createRefreshRefusals({ repository, now, log });
  /** Faults of the token endpoint, which say nothing about the token. */
  const faults = createRefreshLadder(now);
  const listeners = new Set<(state: AuthState) => void>();
  let tokens: { readonly [Field in keyof TokenTriple]: TokenTriple[Field] | null } = NOTHING;
  let tokenStoredAt: number | null = null;
  let environment: ReturnType<AuthManager['environment']> = { apiBaseUrl: null, tokenUrl: null, clientId: null };
  let refreshing: Promise<void> | null = null;
  let hasToldExpiry = false;
  let hasToldStale = false;
  let told: AuthState = 'signed-out';

  const isAuthenticated = () => tokens.accessToken !== null && tokens.refreshToken !== null;

  function tellState({ again = false } = {}): void {
    const state = isAuthenticated() ? 'signed-in' : 'signed-out';
    if (state === told && !(again && state === 'signed-in')) return;
    told = state;
    for (const listener of [...listeners]) {
      try {
        listener(state);
      } catch (failure) {
        log.warn('auth.state-listener.failed', { state, message: reasonOf(failure) });
      }
    }
  }

  /** What is in force is what memory holds: a full disk ends no session. */
  function store(write: () => void): boolean {
    try {
      write();
      return true;
    } catch (failure) {
      log.warn('auth.session.not-stored', { reason: codeOf(failure) });
      return false;
    }
  }

  function take({ accessToken, refreshToken, expiresAt, ...stored }: StoredCredentials): void {
    tokens = { accessToken, refreshToken, expiresAt };
    tokenStoredAt = stored.tokenStoredAt;
  }

  const judgeStoredRefusal = () => store(() => refusals.judgeStored(tokens.refreshToken));

  function setTokens(next: TokenTriple): void {
    const curesExpiry = hasToldExpiry || refusals.hasAny;
    if (next.refreshToken !== tokens.refreshToken) tokenStoredAt = now();
    tokens = next;
    hasToldExpiry = false;
    hasToldStale = false;
    faults.reset();
    store(() => repository.setCredentials(next));
    store(refusals.reset);
    push('auth:tokens-updated');
    tellState({ again: curesExpiry });
  }

  function clearTokens(): boolean {
    tokens = NOTHING;
    faults.reset();
    const isCleared = store(repository.clearCredentials);
    store(refusals.reset);
    tellState();
    return isCleared;
  }

  function emitSessionExpired(): void {
    if (hasToldExpiry) return;
    hasToldExpiry = true;
    push('auth:session-expired');
  }

  async function ensureValidToken({ force = false } = {}): Promise<void> {
    const { refreshToken, expiresAt } = tokens;
    if (refreshToken === null || !isAuthenticated()) throw new AuthError('no-tokens', 'No tokens available');
    if (!force && expiresAt !== null && now() + REFRESH_WITHIN_MS < expiresAt) return;
    const obstacle = refusals.obstacle({ forced: force });
    if (obstacle) throw obstacle;
    const waitMs = faults.blockedUntil - now();
    if (waitMs > 0) throw new AuthError('refresh-failed', `Refresh failed — ${nextAttempt(waitMs)}`);
    refreshing ??= refresh(refreshToken).finally(() => {
      refreshing = null;
    });
    await refreshing;
  }

  async function refresh(presented: string): Promise<void> {
    const { tokenUrl, clientId } = environment;
    if (!tokenUrl || !clientId) throw new AuthError('refresh-failed', 'Token URL or client ID not configured');
    const form = { grant_type: 'refresh_token', refresh_token: presented, client_id: clientId };
    const outcome = await present(presented, () => postForm(request, tokenUrl, form));
    // Somebody signed in or out meanwhile: the answer is about a token that counts no more.
    if (tokens.refreshToken !== presented) return leaveOvertaken(presented);
    if ('failure' in outcome) throw notReached(outcome.failure);
    takeAnswer(presented, outcome.answer);
  }

  /** Only a request that no server answered is made again. */
  async function present(presented: string, post: () => Promise<HttpAnswer>) {
    try {
      return { answer: await post() };
    } catch (failure) {
      await delay(SECOND_TRY_AFTER_MS);
      if (tokens.refreshToken !== presented) return { failure };
    }
    return post().then(
      (answer) => ({ answer }),
      (failure: unknown) => ({ failure }),
    );
  }

  function leaveOvertaken(presented: string): void {
    const isCleared = tokens.refreshToken === null;
    log.warn('auth.refresh.overtaken', {
      refresh: tokenHint(presented),
      tokens: isCleared ? 'cleared' : 'replaced',
    });
    if (isCleared) throw new AuthError('no-tokens', 'Signed out during the refresh');
  }

  function notReached(failure: unknown): AuthError {
    const { code, families }: Partial<HttpError> = failure instanceof Error ? failure : {};
    const facts = { code: code ?? null, certificate: isCertificateErrorCode(code), attempts: 2 };
    log.warn('auth.refresh.transport-failed', families === undefined ? facts : { ...facts, families });
    return new AuthError('refresh-failed', `Network error during refresh: ${reasonOf(failure) || 'no response'}`);
  }

  function takeAnswer(presented: string, reply: HttpAnswer): void {
    const { statusCode: status } = reply;
    const data = serviceAnswerOf(reply);
    if (data === undefined && status < 500) throw new AuthError('refresh-failed', FOREIGN_ANSWER);
    refusals.heardServer();
    const answer = recordOf(data);
    if (status >= 200 && status < 300) {
      const accessToken = textOrNull(answer.access_token);
      if (accessToken === null) throw new AuthError('refresh-failed', 'Token endpoint returned no access token');
      setTokens({
        accessToken,
        refreshToken: textOrNull(answer.refresh_token) ?? presented,
        expiresAt: now() + (numberOrNull(answer.expires_in) ?? 0) * 1000,
      });
      return;
    }
    const error = textOrNull(answer.error);
    // Only a refusal in the words of OAuth is one of the token: gateways have an `error` of their own.
    if ((status !== 400 && status !== 401) || error === null || !TOKEN_REFUSAL.test(error)) {
      faults.fail();
      throw new AuthError('refresh-failed', `Server error during refresh: HTTP ${status}`);
    }
    const refusal = {
      status,
      error,
      description: typeof answer.error_description === 'string' ? answer.error_description : '',
      tokenAgeS: tokenStoredAt === null ? null : Math.round((now() - tokenStoredAt) / 1000),
    };
    if (refusals.note(presented, refusal).isLast) push('auth:refresh-exhausted');
    emitSessionExpired();
    throw new AuthError('session-expired', 'Refresh token is invalid or expired');
  }

  return {
    init() {
      const stored = repository.getCredentials();
      const { apiBaseUrl, tokenUrl, clientId } = stored;
      environment = { apiBaseUrl, tokenUrl, clientId };
      take(stored);
      // A token that can't be opened yet is judged when it can.
      if (tokens.refreshToken !== null) judgeStoredRefusal();
      tellState();
    },
    rehydrate() {
      // A stored token may be older than the one held, and a service may end a session whose old token comes again.
      if (tokens.accessToken !== null || tokens.refreshToken !== null) return;
      take(repository.getCredentials());
      judgeStoredRefusal();
      const { accessToken, refreshToken } = tokens;
      if (accessToken === null && refreshToken === null) return;
      log.event('auth.session.rehydrated', { access: tokenHint(accessToken), refresh: tokenHint(refreshToken) });
      tellState();
    },
    setTokens,
    setEnvironment(next) {
      const previous = environment;
      environment = next;
      const hasChanged = next.apiBaseUrl !== previous.apiBaseUrl || next.tokenUrl !== previous.tokenUrl;
      if (hasChanged || next.clientId !== previous.clientId) store(() => repository.setCredentials(next));

      const { apiBaseUrl: from } = previous;
      if (from === null || normaliseOrigin(from) === normaliseOrigin(next.apiBaseUrl)) return;
      // Also tokens that can't be opened yet.
      if (!isAuthenticated() && !repository.hasStoredTokens()) return;
      log.warn('auth.environment.changed', {
        from: logOrigin(from),
        to: logOrigin(next.apiBaseUrl),
        clearedTokens: true,
      });
      clearTokens();
    },
    clearTokens,
    isAuthenticated,
    onAuthStateChanged(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    storedAccessToken: () => tokens.accessToken,
    ensureValidToken,
    async refreshIfNearlyStale() {
      if (!isAuthenticated()) return;
      await ensureValidToken().catch((failure) => {
        // One trouble, one line, however often a window takes the focus.
        if (!hasToldStale) log.warn('shell.focus.refresh-failed', { reason: reasonOf(failure) });
        hasToldStale = true;
      });
    },
    async getCredentials() {
      await ensureValidToken();
      const { accessToken } = tokens;
      if (accessToken === null) throw new AuthError('no-tokens', 'No tokens available');
      return { accessToken, apiBaseUrl: environment.apiBaseUrl };
    },
    environment: () => environment,
    emitSessionExpired,
  };
}
