/*
 * Holds the record type that limits a search and lets the user change it in an action sheet. The
 * loaded types become the sheet's items, a pick goes through `toggleEntity` into `selectedEntity`,
 * and `onPick` then tells the owner, which can read `resourceName`. Until the types are loaded,
 * the sheet offers only the entry for all types.
 */
import { observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { closeActionSheet, openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/common.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { type EntityDetails, getEntityDetails } from '../../../userAccess/entityDetails.ts';
import { Constants } from '../../../vocabulary/index.ts';

type Entity = Pick<EntityDetails, 'name' | 'label' | 'icon'>;

const allTypes = 'All';

const defaultEntity = (): Entity => ({
  name: allTypes,
  label: say('labels.ALL'),
  icon: 'select_all',
});

/** Filter for the type of records to search. */
export class SearchFilter {
  readonly selectedEntity = observable(defaultEntity());
  readonly isFilterShown = observable(false);

  #types: readonly Entity[] = [];

  constructor(private readonly onPick: () => void) {}

  /** Undefined for all types. */
  get resourceName(): string | undefined {
    const { name } = this.selectedEntity.peek();
    return name === allTypes ? undefined : name;
  }

  /** Leaves out types whose details can't be loaded. Those errors are already logged. */
  async _populateGlobalSearchEntities(): Promise<void> {
    const resources = await util.Utility.getGlobalSearchEnabledResources();
    const details = await Promise.allSettled(resources.map((resource) => getEntityDetails(resource)));
    this.#types = details.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []));
  }

  /**
   * Doesn't call `onPick`, so a caller that wants new results must start the search itself.
   */
  reset(): void {
    this.#close();
    this.selectedEntity.value = defaultEntity();
  }

  readonly toggleFilter = (): void => {
    if (this.isFilterShown.peek()) {
      this.#close();
      logGesture(Constants.GLOBAL_SEARCH_HIDE_FILTER_ACTION);
      return;
    }
    logGesture(Constants.GLOBAL_SEARCH_SHOW_FILTER_ACTION);
    const { name } = this.selectedEntity.peek();
    // Compares names, not objects, because `defaultEntity` creates a new object on each call.
    const items = [defaultEntity(), ...this.#types].map((entity) =>
      entity.name === name ? { ...entity, valueClasses: 'action-sheet-item ask-corvane-chosen-type' } : entity,
    );
    this.isFilterShown.value = true;
    openActionSheet({ items, callback: (entity) => this.toggleEntity(entity) });
  };

  toggleEntity(entity: Entity | null): void {
    this.isFilterShown.value = false;
    // Null keeps the current type and starts no search.
    if (!entity) return;
    logGesture(Constants.GLOBAL_SEARCH_TOGGLE_ENTITY, entity.name);
    // Must come before `onPick`, or a search started there would still read the previous type from
    // `resourceName`.
    this.selectedEntity.value = entity;
    this.onPick();
  }

  #close(): void {
    if (this.isFilterShown.peek()) closeActionSheet();
    this.isFilterShown.value = false;
  }
}
