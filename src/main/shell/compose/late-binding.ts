/** A collaborator that others are handed before it exists. */
export interface LateBinding<Value> {
  bind(value: Value): void;
  /** Until something is bound, each call warns and answers the fallback, which may be a throw. */
  current(): Value;
}

export function createLateBinding<Value>({
  warnUnbound,
  unbound,
}: {
  warnUnbound(): void;
  unbound(): Value;
}): LateBinding<Value> {
  let bound: { readonly value: Value } | null = null;
  return {
    bind(value) {
      bound = { value };
    },
    current() {
      if (bound) return bound.value;
      warnUnbound();
      return unbound();
    },
  };
}
