import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { latest } from '../tools/latest';
import { createSlot } from '../tools/slot';

/** Does what is asked; answers whether it has begun. */
export type RequestHandler<Request> = (request: Request) => Promise<boolean>;

/** The one way from any screen to another that may not be there yet. The last request counts, and waits for its handler. */
export interface RequestPort<Request> {
  request(request: Request): Promise<boolean | 'superseded'>;
  register(handler: RequestHandler<Request>): Unsubscribe;
}

export function createRequestPort<Request>(): RequestPort<Request> {
  const ask = latest();
  const slot = createSlot<RequestHandler<Request>>();
  let waiting: ((handler: RequestHandler<Request> | null) => void) | null = null;

  return {
    async request(request) {
      const isOpen = ask();
      waiting?.(null);
      waiting = null;
      const handler =
        slot.value ??
        (await new Promise<RequestHandler<Request> | null>((resolve) => {
          waiting = resolve;
        }));
      const hasBegun = handler !== null && (await handler(request).catch(() => false));
      return isOpen() ? hasBegun : 'superseded';
    },
    register(handler) {
      const leave = slot.fill(handler);
      waiting?.(handler);
      waiting = null;
      return leave;
    },
  };
}
