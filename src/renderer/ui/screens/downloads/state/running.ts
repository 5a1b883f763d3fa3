import { createStore, type StoreApi } from 'zustand/vanilla';

/** The actions that take a while, each by a name of its own. While one runs its control is off, and a press does nothing. */
export interface Running {
  readonly state: StoreApi<readonly string[]>;
  run(name: string, work: () => Promise<void>): Promise<void>;
}

export function createRunning(): Running {
  const state = createStore<readonly string[]>(() => []);
  return {
    state,
    async run(name, work) {
      if (state.getState().includes(name)) return;
      state.setState([...state.getState(), name], true);
      try {
        await work();
      } finally {
        state.setState(
          state.getState().filter((other) => other !== name),
          true,
        );
      }
    },
  };
}
