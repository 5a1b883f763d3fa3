/** For what asks the account and then writes: the customer may have left meanwhile, and their data with them. */
export interface AccountTerm {
  /** Answers a check that throws once the term has ended. */
  begin(): () => void;
  end(): void;
}

export function createAccountTerm(): AccountTerm {
  let term = 0;
  return {
    begin() {
      const begun = term;
      return () => {
        if (begun !== term) throw new Error('The account was left meanwhile');
      };
    },
    end() {
      term += 1;
    },
  };
}
