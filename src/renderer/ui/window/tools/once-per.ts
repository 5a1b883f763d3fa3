/** What there is once for each key, such as a window's bridge, however many ask for it: made when it is first wanted. */
export function oncePer<Key extends object, Value>(create: (key: Key) => Value): (key: Key) => Value {
  const made = new WeakMap<Key, { readonly value: Value }>();
  return (key) => {
    const known = made.get(key) ?? { value: create(key) };
    made.set(key, known);
    return known.value;
  };
}
