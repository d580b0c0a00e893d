/*
 * Passes push events from the control to the app, and gives the app a device token. The token and
 * listeners live in the control, so each `SimulatedPush` that shares a control returns the same
 * token.
 */
import type { Push, PushEvents, PushMessage } from '../push.ts';
import { Listeners } from './listeners.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

type PushListeners = { readonly [Name in keyof PushEvents]: Listeners<PushEvents[Name]> };

/** Messages from servers to the phone, and the user's taps on them. */
export class PushControl {
  readonly events: PushListeners = { received: new Listeners(), tapped: new Listeners() };
  readonly token = crypto.randomUUID();

  receive(message: PushMessage): void {
    this.events.received.emit(message);
  }

  tap(notification: PushMessage): void {
    this.events.tapped.emit({ notification });
  }
}

export class SimulatedPush implements Push {
  constructor(
    private readonly control: PushControl,
    private readonly run: Run,
  ) {}

  register(): Promise<string> {
    return perform(this.run, () => this.control.token);
  }

  on<Name extends keyof PushEvents>(name: Name, listener: (event: PushEvents[Name]) => void): () => void {
    // Wrapped before it is added, so a listener from a killed run may stay registered but does
    // nothing.
    return this.control.events[name].add(this.run.listener(listener));
  }
}
