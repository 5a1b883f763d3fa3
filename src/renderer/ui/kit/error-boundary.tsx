/*
 * Keeps a failure in drawing from spreading beyond this part of the tree: React first takes the
 * new state from the failure, then hands it over for the field log.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import type { BoundaryCatch } from '../../../shared/log/facts';
import { attempt } from '../../../shared/values/attempt';

interface Props {
  /** What the field log calls the failure. */
  readonly tag: FieldEventsCarrying<BoundaryCatch>;
  readonly log: Pick<Log, 'error'>;
  readonly fallback: ReactNode;
  readonly children?: ReactNode;
}

/** Draws the fallback, for good, once anything inside has failed to be drawn. */
export class ErrorBoundary extends Component<Props, { readonly failed: boolean }> {
  override state = { failed: false };

  /**
   * Runs while React is still rendering, so it only gives the state; logging waits for
   * `componentDidCatch`.
   */
  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo) {
    const { log, tag } = this.props;
    // Wrapped so that a failing log doesn't add a second failure.
    attempt(() => log.error(tag, { message: reasonOf(failure), componentStack: componentStack ?? '' }), undefined);
  }

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}
