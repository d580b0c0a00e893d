/*
 * Keeps one flag for whether the app is in front and passes on events that a user causes. The
 * control holds the flag and the listener lists, and the platform object reads and fills them on
 * behalf of one run. An action on the control therefore reaches listeners that were added through
 * the platform object.
 */
import type { AppLife, AppLifeEvents } from '../appLife.ts';
import { Listeners } from './listeners.ts';
import type { Run } from './run.ts';

type AppLifeListeners = { readonly [Name in keyof AppLifeEvents]: Listeners<AppLifeEvents[Name]> };

/** Actions of the user that affect the app as a whole. */
export class AppLifeControl {
  readonly events: AppLifeListeners = {
    activeChange: new Listeners(),
    urlOpen: new Listeners(),
    back: new Listeners(),
  };
  #active = true;

  get active(): boolean {
    return this.#active;
  }

  toBack(): void {
    this.#setActive(false);
  }

  toFront(): void {
    this.#setActive(true);
  }

  openUrl(url: string): void {
    this.events.urlOpen.emit({ url });
  }

  pressBack(canGoBack = true): void {
    this.events.back.emit({ canGoBack });
  }

  #setActive(active: boolean): void {
    // Calling toBack twice emits only one event, since the second call changes nothing.
    if (active === this.#active) return;
    // Set before the event, so that a listener that reads `active` sees the new value.
    this.#active = active;
    this.events.activeChange.emit({ active });
  }
}

export class SimulatedAppLife implements AppLife {
  constructor(
    private readonly control: AppLifeControl,
    private readonly run: Run,
  ) {}

  get active(): boolean {
    return this.control.active;
  }

  on<Name extends keyof AppLifeEvents>(name: Name, listener: (event: AppLifeEvents[Name]) => void): () => void {
    return this.control.events[name].add(this.run.listener(listener));
  }

  leave(): void {
    // The control isn't bound to a run, so this check keeps a killed run from changing it.
    if (!this.run.killed) this.control.toBack();
  }
}
