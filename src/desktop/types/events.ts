/** Takes back the one subscription that answered it; a second call does nothing. */
export type Unsubscribe = () => void;

/** Events by name, each with its listener's arguments. A listener that throws doesn't stop the others. */
export interface Subscribable<Events extends Record<string, readonly unknown[]>> {
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Unsubscribe;
}
