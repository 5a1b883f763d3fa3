import { PROFILE_PATH, parseCustomerProfile } from '../../../shared/account/customer-profile';
import type {
  ApiRequestParams,
  ApiResponse,
  CustomerProfile,
  SignInAnswer,
  SignInFailureReason,
} from '../../../shared/ipc/auth';
import { type Log, reasonOf } from '../../../shared/log';
import { isConnectionCode, isUntrustedChainCode } from '../../../shared/network/failure-codes';
import type { HttpRequest } from '../../utils/http';
import type { TokenTriple } from '../session/auth-manager';
import { type CallbackDecision, decideCallback, parseCallback } from './callback';
import { type ExchangeAnswer, exchangeCode } from './exchange';
import { buildAuthorizeUrl, createPendingAuth, type OAuthEndpoints, type PendingAuth, type SignInIntent } from './pkce';

/** The customer signs in in the browser. The tokens are held here until it is decided what becomes of the data on this computer. */
export interface SignInFlow {
  /** Settles when the operator has come back, or another start has taken this one's place; never rejects. */
  start(options?: { readonly intent?: SignInIntent }): Promise<SignInAnswer>;
  /** Takes a link that the browser opened; answers false when it isn't for this sign-in. */
  handleCallback(link: string): Promise<boolean>;
  holdsSignIn(): boolean;
  /** Makes the held sign-in the session; answers whether there was one. */
  keepSignIn(): boolean;
  discardSignIn(): void;
}

export interface SignInPorts {
  /** Read for each sign-in. */
  endpoints(): OAuthEndpoints;
  randomBytes(size: number): Uint8Array;
  now(): number;
  openExternal(url: string): Promise<void>;
  readonly request: HttpRequest;
  /** Asks the API with a token that isn't the session's; never rejects. */
  bearerRequest(params: ApiRequestParams, token: string): Promise<ApiResponse>;
  setTokens(tokens: TokenTriple): void;
  /** A sign-in has failed, which a version too old for the service may be the cause of. */
  onFailure(): void;
  readonly log: Log;
}

interface Attempt {
  readonly pending: PendingAuth;
  isExchanging: boolean;
  settle(answer: SignInAnswer): void;
}

export function createSignInFlow(ports: SignInPorts): SignInFlow {
  const { endpoints, randomBytes, now, openExternal, bearerRequest, setTokens, onFailure, log } = ports;
  let current: Attempt | null = null;
  let held: TokenTriple | null = null;

  /** An attempt ends itself alone: a newer one goes on. */
  function end(attempt: Attempt, answer: SignInAnswer): void {
    if (current !== attempt) return;
    current = null;
    attempt.settle(answer);
    if (!answer.success) onFailure();
  }

  function fail(attempt: Attempt, reason: SignInFailureReason, error: string, detail?: string, code?: string): void {
    const reference = detail === undefined ? reason : `${reason}/${detail}`;
    end(attempt, { success: false, reason, error, reference, ...(code === undefined ? {} : { code }) });
  }

  async function openBrowser(attempt: Attempt): Promise<void> {
    const { pending } = attempt;
    let url: string;
    try {
      url = buildAuthorizeUrl(endpoints(), pending);
    } catch (failure) {
      const message = reasonOf(failure);
      log.error('auth.sign-in.config-incomplete', { message });
      return fail(attempt, 'config', message);
    }
    try {
      await openExternal(url);
      log.event('auth.sign-in.started', { intent: pending.intent });
    } catch (failure) {
      const message = reasonOf(failure);
      log.warn('auth.sign-in.browser-open-failed', { message });
      fail(attempt, 'browser', message);
    }
  }

  /** Answers whether the link was this sign-in's all the same. */
  function refuse(attempt: Attempt | null, { reason, detail }: Extract<CallbackDecision, { ok: false }>): boolean {
    log.warn('auth.sign-in.callback-refused', { reason, ...(detail === undefined ? {} : { detail }) });
    if (reason === 'state-mismatch' || reason === 'no-pending-flow') return false;
    if (attempt) fail(attempt, reason, detail ?? reason, detail);
    return true;
  }

  async function complete(attempt: Attempt, answer: ExchangeAnswer): Promise<void> {
    const profile = answer.success ? await readIdentity(answer.accessToken) : null;
    if (current !== attempt) {
      log.warn('auth.sign-in.superseded-after-exchange', {});
      return;
    }
    if (!answer.success) {
      const { error, detail, code } = answer;
      return fail(attempt, exchangeFailure(code), error, detail, code);
    }
    const { accessToken, refreshToken, expiresInSec, scope } = answer;
    held = { accessToken, refreshToken, expiresAt: now() + expiresInSec * 1000 };
    log.event('auth.sign-in.completed', { identified: profile !== null });
    end(attempt, { success: true, profile, ...(scope === undefined ? {} : { scope }) });
  }

  /** Without it the sign-in holds, and nothing on this computer is taken for another's. */
  async function readIdentity(accessToken: string): Promise<CustomerProfile | null> {
    const { success, status, data } = await bearerRequest({ url: PROFILE_PATH }, accessToken);
    if (success) return parseCustomerProfile(data);
    log.warn('auth.sign-in.identity-unread', { status });
    return null;
  }

  return {
    start({ intent = 'login' } = {}) {
      held = null;
      current?.settle({ success: false, reason: 'superseded' });
      return new Promise((settle) => {
        const attempt = { pending: createPendingAuth(randomBytes, now(), intent), isExchanging: false, settle };
        current = attempt;
        void openBrowser(attempt);
      });
    },
    async handleCallback(link) {
      const attempt = current;
      const decision = decideCallback(attempt?.pending ?? null, parseCallback(link), now());
      const isForeign = !decision.ok && decision.reason === 'state-mismatch';
      // The right answer has come: whatever else comes for this sign-in changes nothing.
      if (attempt?.isExchanging && !isForeign) {
        log.warn('auth.sign-in.callback-refused', { reason: 'already-exchanging' });
        return true;
      }
      if (!decision.ok) return refuse(attempt, decision);
      if (!attempt) return false;
      attempt.isExchanging = true;
      await complete(attempt, await exchangeCode(ports, decision, endpoints()));
      return true;
    },
    holdsSignIn: () => held !== null,
    keepSignIn() {
      if (!held) return false;
      const tokens = held;
      held = null;
      setTokens(tokens);
      return true;
    },
    discardSignIn() {
      held = null;
    },
  };
}

function exchangeFailure(code: string | undefined): SignInFailureReason {
  if (isUntrustedChainCode(code)) return 'certificate';
  return isConnectionCode(code) ? 'connection' : 'exchange';
}
