import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import type { StateParameters } from '../navigation/stateParameters.ts';
import { type FocusPlace, findFocusPlace, returnFocus } from '../shell/focusPlace.ts';
import { callPageElement } from '../shell/pageElements.ts';
import type { ScreenViewModel } from '../shell/pageModule.ts';
import type { ScreenParameters } from '../shell/router.ts';
import { openForAssistant } from '../templates/suggestions/assistantHandover.ts';
import type { EntityDetails } from '../userAccess/entityDetails.ts';
import type { RouterState } from '../vocabulary/index.ts';
import { ScreenVisit } from './screenVisit.ts';

interface Place {
  /** The button that led away from the screen. */
  focused?: FocusPlace | undefined;
}

/**
 * What all screens for records share. They begin their work in `open` and never in their constructor: only then does their
 * view stand in the page.
 *
 * `Kept` is what a screen leaves in its `routerState` for the way back.
 */
export abstract class RecordScreen<Name extends RouterState, Kept extends object = object> implements ScreenViewModel {
  currentStateId: string;
  routerState: StateParameters[Name] & Partial<Kept> & Place;
  /** "error" where the record or its type can't be shown. */
  readonly renderState = observable<'' | 'error'>('');
  /** How the type of the records presents itself, once that is known. */
  readonly entity = observable<EntityDetails | undefined>(undefined);

  readonly #parameters: ScreenParameters;
  #visit: ScreenVisit | undefined;
  #page: HTMLElement | undefined;
  #stopFollowing = () => {};

  constructor(parameters: ScreenParameters) {
    this.#parameters = parameters;
    this.currentStateId = parameters.router.getCurrentStateId();
    this.routerState = this.#readState();
  }

  /** Shows what the state asks for. When this fails, the screen says so. */
  protected abstract open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void>;

  /** The user leaves the state, and may come back to it. */
  protected close?(): void;

  /**
   * Empties the screen for another state. A screen that has this stays when the user goes on to a state of the same kind.
   * The router creates the others for each visit.
   */
  protected reset?(): void;

  connected(view: readonly Node[] = []): void {
    callPageElement('askCorvane', 'show');
    this.#page = view.find((node) => node instanceof HTMLElement);
    if (this.reset) {
      const { stateId } = this.#parameters.router.getStateParams();
      this.#stopFollowing = stateId.subscribe((id) => this._resetViewModel(id));
    }
    this.#begin();
  }

  leave(): void {
    this.#end();
  }

  disconnected(): void {
    this.#stopFollowing();
    this.#end();
  }

  _resetViewModel(stateId: string): void {
    this.#end();
    this.currentStateId = stateId;
    this.routerState = this.#readState();
    this.renderState.value = '';
    this.entity.value = undefined;
    this.reset?.();
    this.#begin();
  }

  #readState(): StateParameters[Name] & Partial<Kept> & Place {
    const { localStore } = this.#parameters;
    const parameters = localStore.get<StateParameters[Name] & Partial<Kept> & Place>(this.currentStateId);
    if (!parameters) throw new Error(`No way leads to the state "${this.currentStateId}"`);
    return parameters;
  }

  #begin(): void {
    const visit = new ScreenVisit(this.currentStateId);
    this.#visit = visit;
    openForAssistant(visit.stateId);
    if (this.#page) this.#followFocus(this.#page, visit);
    this.open(visit, this.#page).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error(`The screen "${visit.stateId}" can't show its records: `, error);
      if (!visit.isOver) this.renderState.value = 'error';
    });
  }

  /** Those who go by keys are back where they left the screen. */
  #followFocus(page: HTMLElement, { ended: signal }: ScreenVisit): void {
    const { routerState } = this;
    if (routerState.focused) returnFocus(page, routerState.focused, signal);
    const follow = (event: Event) => {
      routerState.focused = findFocusPlace(page, event);
    };
    page.addEventListener('focusin', follow, { signal });
    // A tap beside all buttons can lead away, too.
    const forget = () => {
      routerState.focused = undefined;
    };
    page.addEventListener('pointerdown', forget, { signal });
  }

  #end(): void {
    if (!this.#visit || this.#visit.isOver) return;
    this.close?.();
    this.#visit.end();
  }
}
