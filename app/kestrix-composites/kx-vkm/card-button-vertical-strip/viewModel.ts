/*
 * Shows a list of actions that can be expanded or replaced by the choices of one action. `items`
 * is derived from three observables: open choices come first, then the full list if it's expanded,
 * and otherwise the shortened one. `tap` opens choices or emits "tapAction", and where a tap
 * replaces the buttons, the focus moves to a new one.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import type { MenuAction } from '../../../dialogs/contextualActionOptions.ts';
import { say } from '../../../i18n/recordSummary.ts';
import { buttonsToShow } from '../card-button-strip/buttonsToShow.ts';
import { emitEvent } from '../shared/elementEvents.ts';

export interface CardButtonVerticalStripProperties {
  items?: readonly MenuAction[] | undefined;
}

export class cardButtonVerticalStripViewModel implements ViewModel<CardButtonVerticalStripProperties> {
  /** Action whose choices currently replace the list. */
  readonly parent = observable<MenuAction>();
  readonly #allActions = observable<readonly MenuAction[]>([]);
  readonly #showsAll = observable(false);

  readonly translate = say;

  constructor(private readonly context: ViewModelContext<CardButtonVerticalStripProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get items(): readonly MenuAction[] {
    const choices = this.parent.value?.children?.childActions;
    return choices ?? (this.#showsAll.value ? this.#allActions.value : buttonsToShow(this.#allActions.value));
  }

  /**
   * With five actions, three are shown and 3 < 5 gives true. After `showAll` both counts are 5.
   * Open choices have no "More" button, however many there are.
   */
  get hasMore(): boolean {
    return !this.parent.value && this.items.length < this.#allActions.value.length;
  }

  connected(): void {
    this.propertyChanged();
  }

  /**
   * Also does the first load. The list is copied, so the host must assign `items` again to show a
   * change to its array, and each assignment collapses the list.
   */
  propertyChanged(): void {
    this.#allActions.value = [...(this.context.properties.items ?? [])];
    this.#showsAll.value = false;
  }

  /** Stops all taps in the strip, so that they don't reach the card or the page below. */
  stopTap(event: Event): void {
    event.stopPropagation();
  }

  showAll(): void {
    // Must be read before the flag changes. With seven actions it's 3, the index of the first
    // hidden one; afterwards it would be 7, which is past the last action.
    const firstHidden = this.items.length;
    this.#showsAll.value = true;
    this.#focus(firstHidden);
  }

  tap(_event: Event, { data: action }: { readonly data: MenuAction }): void {
    const parent = this.parent.value;
    if (parent) {
      // Cleared first, so that `items` is the list of actions again and the parent's position can
      // be found in it.
      this.parent.value = undefined;
      this.#focus(this.items.indexOf(parent));
      emitEvent(this.context.element, 'tapAction', { ...parent, childActionSelected: action });
    } else if (action.children) {
      this.parent.value = action;
      this.#focus(0);
    } else {
      emitEvent(this.context.element, 'tapAction', action);
    }
  }

  /** Focuses the button with this index, since the tapped button has just left the page. */
  #focus(index: number): void {
    // An index without a button, such as -1, focuses nothing.
    this.context.element.querySelectorAll('button')[index]?.focus({ preventScroll: true });
  }
}
