import type { ReadonlyObservable } from 'kxs/kxobservable';
import type {
  CardButtonActionDetail,
  CardContextualActionDetail,
  CardDetail,
} from '../../kestrix-composites/kx-vkm/card/index.ts';
import type { ListReach, RecordList } from '../../records/list/recordList.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import type { ListOrder } from './listOrder.ts';

/** What the user had before them when they went on to another screen. */
export interface ListPlace {
  readonly reach: ListReach;
  readonly searchText: string;
  /** How often changes had left the queue by then. */
  readonly departures: number | undefined;
}

/** What the user can do on a card, by its events. */
export interface ListedCardActions {
  gotoSummary?(event: Event, context: { readonly data: TemplateItem }): void;
  contextualActionHandler?(event: CustomEvent<CardContextualActionDetail>): void;
  toggleFavorite?(event: CustomEvent<CardDetail>): void;
  toggleTask?(event: CustomEvent<CardDetail>): void;
  suggestionCardActionHandler?(event: CustomEvent<CardButtonActionDetail<TemplateItem>>): void;
}

/** One list, in the way of what it hangs on. What it has no member for, the screen does not offer. */
export interface ShownList {
  /** Stands below the title of the screen, and says what the list holds. */
  readonly entity: Pick<EntityDetails, 'label' | 'labelSingular' | 'icon'>;
  /** Where the list has a better one than the way that led to it. */
  readonly title?: ReadonlyObservable<string | undefined>;
  readonly records: RecordList;
  readonly actions: ListedCardActions;
  /** Items of a record, without a star and a mark of their own. */
  readonly isChild?: boolean;
  readonly order?: ListOrder;
  readonly canCreate?: ReadonlyObservable<boolean>;

  /** `place` is there when the user comes back. */
  start(place?: ListPlace): void;
  search?(searchText: string): void;
  create?(): void;
}
