/*
 * Answers what the windows ask about the account, turning their requests into calls on the ports.
 * Signing out, switching accounts, keeping a sign-in and clearing tokens pass through one queue,
 * so that ending a session, wiping its data and taking up another sign-in don't overlap.
 * Credentials, links, the start of a sign-in, API requests and playlists go straight through.
 * Creating the handlers has an effect of its own: a wipe owed from an earlier run clears the
 * tokens at once and takes the first place in the queue.
 */
import type { contract } from '../../../shared/ipc';
import type { Credentials } from '../../../shared/ipc/auth';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { recordOf } from '../../../shared/values/json';
import { isExternalUrl } from '../../utils/external-url';
import type { ApiRequest } from '../../utils/http';
import type { HandlersOf } from '../../utils/register';
import type { DefaultPlaylists } from '../included/default-playlists';
import type { AuthManager } from '../session/auth-manager';
import type { SignInFlow } from '../sign-in/sign-in-flow';
import type { SessionEnd } from '../sign-out/session-end';

export interface AuthChannelPorts {
  readonly authManager: Pick<AuthManager, 'getCredentials' | 'isAuthenticated' | 'clearTokens'>;
  readonly signInFlow: SignInFlow;
  readonly sessionEnd: SessionEnd;
  readonly apiRequest: ApiRequest;
  readonly defaultPlaylists: DefaultPlaylists;
  getDeviceId(): string;
  openExternal(url: string): Promise<void>;
  readonly log: Log;
}

export interface AuthHandlers {
  readonly auth: HandlersOf<typeof contract.auth>;
  readonly api: HandlersOf<typeof contract.api>;
  readonly defaults: HandlersOf<typeof contract.defaults>;
}

/** The windows' way to the account: who is signed in, and what becomes of this computer's data. None of it rejects. */
export function createAuthHandlers(ports: AuthChannelPorts): AuthHandlers {
  const { authManager, signInFlow, sessionEnd, defaultPlaylists, log } = ports;

  // A sign-in that is kept while the last customer's data is still going would go with it.
  let last: Promise<unknown> = Promise.resolve();
  // Starts run once the operation before it has settled: with signOut and keepSignIn asked for
  // together, keepSignIn begins after the wipe. What runs in here must not await another inTurn,
  // because that one would be waiting for it.
  function inTurn<Answer>(run: () => Promise<Answer>): Promise<Answer> {
    const answer = last.then(run);
    // The queue swallows a failure so that the next operation still runs, while the caller gets
    // answer with its rejection.
    last = answer.catch(() => undefined);
    return answer;
  }

  async function getCredentials(): Promise<Credentials> {
    try {
      const { accessToken, apiBaseUrl } = await authManager.getCredentials();
      return {
        success: true,
        accessToken,
        deviceId: ports.getDeviceId(),
        ...(apiBaseUrl !== null && { apiBaseUrl }),
      };
    } catch (failure) {
      // An AuthError keeps its own code, such as session-expired. Whether tokens are left is asked
      // after the failure, so the window learns the state that the failed attempt left behind.
      const code = codeOf(failure);
      return {
        success: false,
        error: reasonOf(failure) || 'refresh failed',
        code: code === 'unknown' ? 'refresh-failed' : code,
        hasTokens: authManager.isAuthenticated(),
      };
    }
  }

  // Answers in the form of the other steps, a list of what failed, so that the results can be
  // joined: empty when the tokens went, one name when they didn't.
  const clearTokens = () => (authManager.clearTokens() ? [] : ['clear-tokens']);

  async function signOut() {
    signInFlow.discardSignIn();
    // The parts are evaluated from first to last, so the session stops while its tokens still
    // exist, and the data goes after both. A step that reports failures doesn't hold back the next
    // one.
    const failed = [
      ...(await sessionEnd.stopSessionBeforeWipe('sign-out')),
      ...clearTokens(),
      ...(await sessionEnd.wipeLocalData('sign-out')),
    ];
    return { success: true, failed };
  }

  async function completeAccountSwitch() {
    // The question is put when the turn comes, so a sign-out queued earlier has already had its
    // effect. Without a held sign-in, the present session and its data are left alone.
    if (!signInFlow.holdsSignIn()) return { success: false, failed: [] };
    const failed = [
      ...(await sessionEnd.stopSessionBeforeWipe('account-switch')),
      ...(await sessionEnd.wipeLocalData('account-switch')),
    ];
    // Called directly, since this already runs in the queue and a queued call would wait for its
    // own end.
    const { success } = await keepSignIn();
    // The customer who leaves has nothing here any more, and the other one may not see what is left.
    if (!success) failed.push(...clearTokens());
    return { success, failed };
  }

  async function keepSignIn() {
    // Nothing is kept until the wipe reports that it is finished; otherwise the held sign-in is
    // dropped.
    if (await sessionEnd.finishOwedWipe()) return { success: signInFlow.keepSignIn() };
    signInFlow.discardSignIn();
    return { success: false };
  }

  // The application ended before the last customer's data was gone: nobody is signed in to what is left.
  if (sessionEnd.isWipeOwed()) {
    clearTokens();
    // A sign-in that a window asks to keep waits behind this. Its answer isn't needed here,
    // because keepSignIn asks for the finish again.
    void inTurn(sessionEnd.finishOwedWipe);
  }

  return {
    auth: {
      async openBrowser(link) {
        if (!isExternalUrl(link)) return { success: false, error: 'Not a web or email link' };
        return ports.openExternal(link).then(
          () => ({ success: true }),
          () => ({ success: false }),
        );
      },
      startFlow: (options) => signInFlow.start({ intent: recordOf(options).intent === 'signup' ? 'signup' : 'login' }),
      keepSignIn: () => inTurn(keepSignIn),
      getCredentials,
      clearTokens: () =>
        inTurn(async () => {
          // Calls a switch off: the held sign-in and the tokens go, but no wipe is asked for.
          signInFlow.discardSignIn();
          await sessionEnd.stopSessionBeforeWipe('account-switch');
          authManager.clearTokens();
          return { success: true };
        }),
      signOut: () => inTurn(signOut),
      completeAccountSwitch: () => inTurn(completeAccountSwitch),
    },
    api: {
      request(params) {
        // The fields are picked one by one, so others that a page adds don't reach the request.
        // One of the wrong type is left out, or becomes an empty text for the url; a body of null
        // is still passed on.
        const { url, method, accessToken, body } = recordOf(params);
        return ports.apiRequest({
          url: typeof url === 'string' ? url : '',
          ...(typeof method === 'string' && { method }),
          ...(typeof accessToken === 'string' && { accessToken }),
          ...(body !== undefined && { body }),
        });
      },
    },
    defaults: {
      async install() {
        try {
          return await defaultPlaylists.install();
        } catch (failure) {
          const message = reasonOf(failure);
          log.warn('defaults.install.request-failed', { message });
          return { success: false, installed: 0, error: message };
        }
      },
      awaitingDetails: defaultPlaylists.awaitingDetails,
    },
  };
}
