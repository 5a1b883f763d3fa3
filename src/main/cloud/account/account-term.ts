/** Answers the account's data, null when there is none; rejects with the service's refusal. */
export type AccountRequest = (
  path: string,
  options?: { readonly method?: string; readonly body?: unknown },
) => Promise<unknown>;

/**
 * The account for one errand. Its customer may leave meanwhile, and their data with them: nothing that was begun for them
 * may reach another account then, or be written here.
 */
export interface AccountVisit {
  /** Rejects once the customer has left, also when the answer has come. */
  readonly request: AccountRequest;
  /** Throws then. For after whatever else was waited for. */
  assertCurrent(): void;
  /** For work that writes by itself while it waits: the customer's data goes only after it. */
  finishing<Answer>(work: () => Promise<Answer>): Promise<Answer>;
}

export interface AccountTerm {
  visit(): AccountVisit;
  /** Settles when nothing of the customer is written any more. */
  end(): Promise<void>;
}

export function createAccountTerm(request: AccountRequest): AccountTerm {
  const unfinished = new Set<Promise<unknown>>();
  let term = 0;
  return {
    visit() {
      const begun = term;
      function assertCurrent(): void {
        if (begun !== term) throw new Error('The account was left meanwhile');
      }
      return {
        assertCurrent,
        async request(path, options) {
          assertCurrent();
          const answer = await request(path, options);
          assertCurrent();
          return answer;
        },
        async finishing(work) {
          assertCurrent();
          const running = work();
          unfinished.add(running);
          try {
            return await running;
          } finally {
            unfinished.delete(running);
          }
        },
      };
    },
    async end() {
      term += 1;
      await Promise.allSettled(unfinished);
    },
  };
}
