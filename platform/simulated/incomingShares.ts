/*
 * Hands what the test shares to the app's listeners. The run wraps each listener before it joins
 * the phone's shared set, which outlives the run. Nothing is queued: a share sent while nobody
 * listens is gone.
 */
import type { IncomingShare, IncomingShares } from '../incomingShares.ts';
import { Listeners } from './listeners.ts';
import type { Run } from './run.ts';

export class IncomingSharesControl {
  readonly listeners = new Listeners<IncomingShare>();

  /** Acts as the user, who shares something from another app. */
  send(share: IncomingShare): void {
    this.listeners.emit(share);
  }
}

export class SimulatedIncomingShares implements IncomingShares {
  constructor(
    private readonly control: IncomingSharesControl,
    private readonly run: Run,
  ) {}

  on(listener: (share: IncomingShare) => void): () => void {
    return this.control.listeners.add(this.run.listener(listener));
  }
}
