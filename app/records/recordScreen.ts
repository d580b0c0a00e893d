import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { type FocusPlace, findFocusPlace, keepFocusInLists, returnFocus } from '../shell/focusPlace.ts';
import { callPageElement } from '../shell/pageElements.ts';
import type { ScreenViewModel } from '../shell/pageModule.ts';
import type { ScreenParameters } from '../shell/router.ts';
import type { StateParameters } from '../shell/stateParameters.ts';
import { trackAssistantForm } from '../templates/suggestions/assistantHandover.ts';
import type { EntityDetails } from '../userAccess/entityDetails.ts';
import type { RouterState } from '../vocabulary/index.ts';
import { ScreenVisit } from './screenVisit.ts';

interface FocusState {
  /** Button with which the user left the screen. */
  focused?: FocusPlace | undefined;
}

/**
 * Base class of all screens that show records. Subclasses must begin their work in `open`, not in the constructor:
 * their view isn't in the page before that.
 *
 * `StoredData` is the type of the data that a screen stores in its `routerState`, for when the user comes back.
 */
export abstract class RecordScreen<Name extends RouterState, StoredData extends object = object>
  implements ScreenViewModel
{
  currentStateId: string;
  routerState: StateParameters[Name] & Partial<StoredData> & FocusState;
  /** "error" if the record or its type can't be shown. */
  readonly renderState = observable<'' | 'error'>('');
  /** Name, labels and icon of the records' type. Undefined until they are known. */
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

  /** Shows the records that the state refers to. If this rejects, the screen shows an error. */
  protected abstract open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void>;

  /** Called when the user leaves the state. They may come back to it. */
  protected close?(): void;

  /**
   * Empties the screen for another state. If a subclass has this method, the router reuses the screen when the user
   * goes on to a state of the same kind. All other screens are created for each visit.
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

  #readState(): StateParameters[Name] & Partial<StoredData> & FocusState {
    const { localStore } = this.#parameters;
    const parameters = localStore.get<StateParameters[Name] & Partial<StoredData> & FocusState>(this.currentStateId);
    if (!parameters) throw new Error(`The state "${this.currentStateId}" has no parameters`);
    return parameters;
  }

  #begin(): void {
    const visit = new ScreenVisit(this.currentStateId);
    this.#visit = visit;
    trackAssistantForm(visit.stateId);
    if (this.#page) this.#trackFocus(this.#page, visit);
    this.open(visit, this.#page).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error(`Failed to show the records of the screen "${visit.stateId}": `, error);
      if (!visit.isOver) this.renderState.value = 'error';
    });
  }

  /** Restores the focus of keyboard users, and from then on stores its place. */
  #trackFocus(page: HTMLElement, { ended: signal }: ScreenVisit): void {
    const { routerState } = this;
    if (routerState.focused) returnFocus(page, routerState.focused, signal);
    keepFocusInLists(page, signal);
    const storeFocus = (event: Event) => {
      routerState.focused = findFocusPlace(page, event);
    };
    page.addEventListener('focusin', storeFocus, { signal });
    // If the user leaves the screen by tapping something that doesn't get the focus, the stored place would be wrong.
    const clearFocus = () => {
      routerState.focused = undefined;
    };
    page.addEventListener('pointerdown', clearFocus, { signal });
  }

  #end(): void {
    if (!this.#visit || this.#visit.isOver) return;
    this.close?.();
    this.#visit.end();
  }
}
