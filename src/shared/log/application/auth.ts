/*
 * Gives, for sign-in, token refresh, the vault and wiping, the facts that a log line of each name
 * must carry. The log methods in `log.ts` take a name and then demand the facts listed under it,
 * so a missing or mistyped fact fails at compile time. All of it is types and leaves nothing at
 * run time.
 */
import type { NoFacts, WipeStepFailure } from '../facts';

/** Signing in and out, and the requests that need it. */
export interface AuthEvents {
  'auth.api.401-no-refresh': { code?: string; status: number };
  'auth.api.401-retry': { code?: string; status: number };
  'auth.api.activity-signal-failed': { message: string };
  'auth.api.insufficient-scope': { status: number };
  'auth.api.off-origin': { host: string };
  'auth.api.session-expired-signal-failed': { message: string };
  'auth.api.token-refreshed': { forced: boolean };
  'auth.dev-expire-lever.armed': { delayMs: number };
  'auth.dev-expire-lever.fired': { delayMs: number };
  'auth.device-id.not-kept': { message: string };
  'auth.environment.changed': { from: string; to: string; clearedTokens: boolean };
  'auth.http.insecure-url-refused': { host: string; protocol: string };
  'auth.oauth.exchange-failed': {
    /**
     * The one required fact here. The rest are optional, so one name serves a failure that came
     * with a status and a body as well as one that had neither.
     */
    phase: string;
    code?: string | null;
    message?: string;
    /**
     * May be left out, null or a pair of counts; a reader has to allow for all three.
     */
    families?: { ipv4: number; ipv6: number } | null;
    status?: number;
    bodyPrefix?: string;
    error?: string;
    description?: string;
  };
  'auth.profile-refresh.applied': { occasion: 'boot' | 'focus'; countryCode: string | null };
  'auth.profile-refresh.unresolved': { occasion: 'boot' | 'focus'; reason: string };
  'auth.refresh.exhausted': {
    refresh: string;
    rejections: number;
    status: number;
    error: string;
    description: string;
    /**
     * Null is not 0 here: compare with null, since a truth test would treat an age of 0 as
     * missing.
     */
    tokenAgeS: number | null;
  };
  'auth.refresh.latched': { refresh: string; latch: string };
  'auth.refresh.latched-on-init': { refresh: string; latch: string };
  'auth.refresh.overtaken': { refresh: string; tokens: string };
  'auth.refresh.rejected': {
    /**
     * The one fact that `auth.refresh.exhausted` does not have; the other six are the same in
     * both, so keep them in step.
     */
    backingOffS: number;
    refresh: string;
    rejections: number;
    status: number;
    error: string;
    description: string;
    tokenAgeS: number | null;
  };
  'auth.refresh.transport-failed': {
    /**
     * Has to be given even when there is no code, as null, whereas `families` below may be left
     * out but never null.
     */
    code: string | null;
    certificate: boolean;
    attempts: number;
    families?: { ipv4: number; ipv6: number };
  };
  'auth.session.not-stored': { reason: string };
  'auth.session.rehydrated': { access: string; refresh: string };
  'auth.sign-in.browser-open-failed': { message: string };
  'auth.sign-in.callback-refused': { detail?: string; reason: string };
  'auth.sign-in.completed': { identified: boolean };
  'auth.sign-in.config-incomplete': { message: string };
  'auth.sign-in.identity-unread': { status: number };
  'auth.sign-in.started': { intent: 'login' | 'signup' };
  'auth.sign-in.superseded-after-exchange': NoFacts;
  'auth.state-listener.failed': { state: string; message: string };
  'auth.teardown.step-failed': WipeStepFailure;
  'auth.vault.plain-removed': { key: string; resealed: boolean };
  'auth.vault.seal-failed': { key: string; phase: string; message: string };
  'auth.vault.unavailable': { reason: string };
  'auth.vault.unseal-failed': { key: string; message: string };
  'auth.wipe.completed': { reason: 'account-switch' | 'sign-out'; failed: number };
  'auth.wipe.step-failed': WipeStepFailure;
}
