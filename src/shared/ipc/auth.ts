import type { Result } from '../values/result';
import { invoke, type Namespaces, push, pushTable } from './define';

export interface CustomerProfile {
  readonly id: string;
  readonly email: string | null;
  readonly name: string | null;
  readonly initial: string | null;
  readonly countryCode: string | null;
}

export type SignInFailureReason =
  'config' | 'browser' | 'oauth-error' | 'flow-expired' | 'no-code' | 'connection' | 'certificate' | 'exchange';

export type SignInAnswer =
  | {
      readonly success: true;
      readonly scope?: string;
      /** Null when the profile couldn't be read. */
      readonly profile: CustomerProfile | null;
    }
  /** A newer sign-in took this one's place. */
  | { readonly success: false; readonly reason: 'superseded' }
  | {
      readonly success: false;
      readonly reason: SignInFailureReason;
      readonly error: string;
      /** What the customer tells the support team. */
      readonly reference: string;
      /** Where the exchange never reached the service. */
      readonly code?: string;
    };

export type Credentials =
  | {
      readonly success: true;
      readonly accessToken: string;
      readonly deviceId: string;
      readonly apiBaseUrl?: string;
    }
  | { readonly success: false; readonly error: string; readonly code: string; readonly hasTokens: boolean };

/** The steps that failed, by name; the others ran. */
export interface WipeAnswer {
  readonly success: boolean;
  readonly failed: readonly string[];
}

export interface ApiRequestParams {
  /** A path under the API's base, or a whole address. */
  readonly url: string;
  readonly method?: string;
  /** The current token when absent. */
  readonly accessToken?: string;
  readonly body?: unknown;
}

export interface ApiResponse {
  readonly success: boolean;
  /** 0 when no request was made. */
  readonly status: number;
  readonly data: unknown;
  readonly error?: string;
  readonly code?: string;
}

export const authNamespaces = {
  auth: {
    openBrowser: invoke<[authUrl: string], Result>()('auth:open-browser'),
    /** Answers once the operator has come back from the browser; the sign-in is held until it is decided on. */
    startFlow: invoke<[options?: { intent?: 'login' | 'signup' }], SignInAnswer>()('auth:start-flow'),
    keepSignIn: invoke<[], { success: boolean }>()('auth:keep-sign-in'),
    getCredentials: invoke<[], Credentials>()('auth:get-credentials'),
    clearTokens: invoke<[], { success: true }>()('auth:clear-tokens'),
    signOut: invoke<[], WipeAnswer>()('auth:sign-out'),
    completeAccountSwitch: invoke<[], WipeAnswer>()('auth:complete-account-switch'),
  },
  api: {
    request: invoke<[params: ApiRequestParams], ApiResponse>()('api:request'),
  },
  defaults: {
    install: invoke<[], Result & { installed?: number }>()('defaults:install'),
    /** Included playlists whose songs still lack their titles and posters. */
    awaitingDetails: invoke<[], readonly string[]>()('defaults:awaiting-details'),
  },
} as const satisfies Namespaces;

export const authPushes = pushTable({
  'auth:session-expired': push()('auth:session-expired', 'controller'),
  'auth:refresh-exhausted': push()('auth:refresh-exhausted', 'controller'),
  'auth:tokens-updated': push()('auth:tokens-updated', 'controller'),
  'defaults:details-landed': push<{ playlistId: string }>()('defaults:details-landed', 'controller'),
});
