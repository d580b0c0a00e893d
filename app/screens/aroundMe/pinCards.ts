import { computed, observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { say } from '../../i18n/nearby.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { RecordCards } from '../../records/list/recordCards.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import { pinIdOf } from './geo.ts';
import type { NearbyLayouts } from './layouts.ts';
import type { LocatedRecord, NearbyType } from './locatedRecords.ts';

/** Number of cards to draw on each side of the visible one. Others are empty placeholders. */
const drawnAround = 3;

export const directionsAction = 'getDirections';

export interface PinCard {
  readonly item: TemplateItem;
  readonly record: LocatedRecord;
}

/** Compares types and keys, since newer answers contain new rows for the same records. */
const isSameRecord = (one: LocatedRecord, other: LocatedRecord) =>
  one.objectName === other.objectName && util.isSameKey(one.row.getPrimaryKeyValue(), other.row.getPrimaryKeyValue());

/** Leaves out creating and deleting, which users do in the list of each type. */
function actionsOf(objectName: NearbyType, actions: readonly ContextualAction[]): readonly ContextualAction[] {
  const isPerson = objectName === 'contacts' || objectName === 'leads';
  const excludedActions = [
    'create',
    'delete',
    ...(isPerson ? ['createFromBusinessCard', 'createFromAddressBook'] : []),
  ];
  const directions: ContextualAction = {
    name: directionsAction,
    value: directionsAction,
    label: say('nearby.DIRECTIONS'),
    icon: 'location_pin',
    type: 'regular',
  };
  return [directions, ...actions.filter(({ name }) => !excludedActions.includes(name))];
}

/** The records of one pin as a strip of cards, one of which is visible. */
export class PinCards {
  readonly carouselDataObs = observable<readonly PinCard[]>([]);
  readonly currentCarouselItemIndex = observable(0);
  readonly current = computed(() => this.carouselDataObs.value[this.currentCarouselItemIndex.value]?.record);

  readonly #cards = new Map<NearbyType, RecordCards>();
  #records: readonly LocatedRecord[] = [];

  constructor(private readonly stateId: string) {}

  /** Types without a layout aren't shown. */
  useLayouts(layouts: NearbyLayouts): void {
    this.end();
    for (const objectName of Constants.AROUND_ME_RESOURCE_PRIORITY) {
      const template = layouts[objectName]?.[0];
      if (template?.kind !== 'card' && template?.kind !== 'collection') continue;
      const actions = actionsOf(objectName, template.contextualActions ?? []);
      this.#cards.set(objectName, new RecordCards({ stateId: this.stateId, objectName, template, actions }));
    }
  }

  /** Ids of the pins whose records have cards. There are several if the map has merged them. */
  get pinIds(): readonly string[] {
    return [...new Set(this.#records.map(({ geoCoords }) => pinIdOf(geoCoords)))];
  }

  /** Shows cards for the records, sorted by type. By default, the first card is visible. */
  _renderCarousel(records: readonly LocatedRecord[], visibleRecord?: LocatedRecord): void {
    this.#records = records;
    const cards = this.#createCards();
    const index = cards.findIndex(({ record }) => visibleRecord && isSameRecord(record, visibleRecord));
    this.carouselDataObs.value = cards;
    this.showCard(Math.max(0, index));
  }

  /** Updates the cards after records have changed. */
  refresh(): void {
    this.#createCards();
    this.showCard(this.currentCarouselItemIndex.peek());
  }

  showCard(index: number): void {
    this.currentCarouselItemIndex.value = index;
    for (const [cardIndex, { item }] of this.carouselDataObs.peek().entries()) {
      item.isDrawn.value = Math.abs(cardIndex - index) <= drawnAround;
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

  #createCards(): readonly PinCard[] {
    return Constants.AROUND_ME_RESOURCE_PRIORITY.flatMap((type) => {
      const recordsOfType = this.#records.filter(({ objectName }) => objectName === type);
      const cards = this.#cards.get(type);
      if (!cards || recordsOfType.length === 0) return [];
      cards.show(recordsOfType.map(({ row }) => row));
      return cards.items.peek().flatMap((item, index) => {
        const record = recordsOfType[index];
        return record ? [{ item, record }] : [];
      });
    });
  }
}
