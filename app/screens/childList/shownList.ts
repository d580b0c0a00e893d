import type { ReadonlyObservable } from 'kxs/kxobservable';
import type {
  CardButtonActionDetail,
  CardContextualActionDetail,
  CardDetail,
} from '../../kestrix-composites/kx-vkm/card/index.ts';
import type { Sort } from '../../records/list/listSort.ts';
import type { ListReach, RecordList } from '../../records/list/recordList.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import type { ListOrder } from './listOrder.ts';

/** State of the list when the user left it. */
export interface ListSnapshot {
  readonly reach: ListReach;
  readonly searchText: string;
  /** The order that the user has chosen. */
  readonly sort: Sort | undefined;
  /** Number of times that pending changes had been sent or discarded when the user left. */
  readonly departures: number | undefined;
}

/** Handlers for the events of a card. */
export interface ListedCardActions {
  gotoSummary?(event: Event, context: { readonly data: TemplateItem }): void;
  contextualActionHandler?(event: CustomEvent<CardContextualActionDetail>): void;
  toggleFavorite?(event: CustomEvent<CardDetail>): void;
  toggleTask?(event: CustomEvent<CardDetail>): void;
  suggestionCardActionHandler?(event: CustomEvent<CardButtonActionDetail<TemplateItem>>): void;
}

/**
 * A list of this screen. Each type of list implements the optional members that it supports, and the screen offers only
 * those.
 */
export interface ShownList {
  /** Type of the records. Its name appears below the screen's title. */
  readonly entity: Pick<EntityDetails, 'label' | 'labelSingular' | 'icon'>;
  /** Replaces the default title if it is set. */
  readonly title?: ReadonlyObservable<string | undefined>;
  readonly records: RecordList;
  readonly actions: ListedCardActions;
  /** True for cards without a star and a sync status, such as those of a record's items. */
  readonly isChild?: boolean;
  readonly order?: ListOrder;
  readonly canCreate?: ReadonlyObservable<boolean>;

  /** `snapshot` is set when the user returns to the list. */
  start(snapshot?: ListSnapshot): void;
  search?(searchText: string): void;
  create?(): void;
}
