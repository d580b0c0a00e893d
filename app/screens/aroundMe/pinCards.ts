import { computed, observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { say } from '../../i18n/nearby.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { RecordCards } from '../../records/list/recordCards.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { NearbyLayouts } from './layouts.ts';
import type { LocatedRecord, NearbyType } from './locatedRecords.ts';

/** Cards that are so far from the one in sight are only places. */
const drawnAround = 3;

export const directionsAction = 'getDirections';

export interface PinCard {
  readonly item: TemplateItem;
  readonly record: LocatedRecord;
}

/** Newer answers bring other rows of the same records. */
const isSame = (one: LocatedRecord, other: LocatedRecord) =>
  one.objectName === other.objectName && util.isSameKey(one.row.getPrimaryKeyValue(), other.row.getPrimaryKeyValue());

/** Records are created in their lists, where they can be deleted as well. */
function actionsOf(objectName: NearbyType, actions: readonly ContextualAction[]): readonly ContextualAction[] {
  const isPerson = objectName === 'contacts' || objectName === 'leads';
  const removed = ['create', 'delete', ...(isPerson ? ['createFromBusinessCard', 'createFromAddressBook'] : [])];
  const directions: ContextualAction = {
    name: directionsAction,
    value: directionsAction,
    label: say('nearby.DIRECTIONS'),
    icon: 'location_pin',
    type: 'regular',
  };
  return [directions, ...actions.filter(({ name }) => !removed.includes(name))];
}

/** The records of one pin, side by side, of which one is in sight. */
export class PinCards {
  readonly carouselDataObs = observable<readonly PinCard[]>([]);
  readonly currentCarouselItemIndex = observable(0);
  readonly current = computed(() => this.carouselDataObs.value[this.currentCarouselItemIndex.value]?.record);

  readonly #cards = new Map<NearbyType, RecordCards>();
  #records: readonly LocatedRecord[] = [];

  constructor(private readonly stateId: string) {}

  /** Types that are missing there are not shown. */
  useLayouts(layouts: NearbyLayouts): void {
    this.end();
    for (const objectName of Constants.AROUND_ME_RESOURCE_PRIORITY) {
      const template = layouts[objectName]?.[0];
      if (template?.kind !== 'card' && template?.kind !== 'collection') continue;
      const actions = actionsOf(objectName, template.contextualActions ?? []);
      this.#cards.set(objectName, new RecordCards({ stateId: this.stateId, objectName, template, actions }));
    }
  }

  /** By type, and then as they are given. The first card is in sight unless another record is named. */
  _renderCarousel(records: readonly LocatedRecord[], chosen?: LocatedRecord): void {
    this.#records = records;
    const cards = this.#fill();
    const index = cards.findIndex(({ record }) => chosen && isSame(record, chosen));
    this.carouselDataObs.value = cards;
    this.turnTo(Math.max(0, index));
  }

  /** Shows what has changed in the records. */
  refresh(): void {
    this.#fill();
    this.turnTo(this.currentCarouselItemIndex.peek());
  }

  turnTo(index: number): void {
    this.currentCarouselItemIndex.value = index;
    for (const [at, { item }] of this.carouselDataObs.peek().entries()) {
      item.isDrawn.value = Math.abs(at - index) <= drawnAround;
    }
  }

  close(): void {
    this.#records = [];
    this.carouselDataObs.value = [];
  }

  end(): void {
    for (const cards of this.#cards.values()) cards.end();
    this.#cards.clear();
  }

  #fill(): readonly PinCard[] {
    return Constants.AROUND_ME_RESOURCE_PRIORITY.flatMap((type) => {
      const own = this.#records.filter(({ objectName }) => objectName === type);
      const cards = this.#cards.get(type);
      if (!cards || own.length === 0) return [];
      cards.show(own.map(({ row }) => row));
      return cards.items.peek().flatMap((item, at) => {
        const record = own[at];
        return record ? [{ item, record }] : [];
      });
    });
  }
}
