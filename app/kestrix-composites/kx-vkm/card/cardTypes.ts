import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { PickedAction } from '../../../dialogs/contextualActionOptions.ts';
import type { ContextualAction } from '../../../layout/contextualAction.ts';
import type { SuggestionCard } from '../../../templates/suggestions/suggestionCards.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { ButtonAction } from '../shared/elementEvents.ts';

export type { ButtonAction };

export type CardItem = (TemplateItem | SuggestionCard) & {
  /** Only for reports: the action in the footer. */
  readonly footerAction?: ReadonlyObservable<{ readonly id?: unknown } | undefined>;
};

export interface CardProperties {
  item?: CardItem | undefined;
  /** Code of a card style. Default: the item's own. */
  cardType?: string | undefined;
  /** True for an item of a child collection, which has no star and no sync badge. */
  isChild?: boolean | undefined;
  /** Title of the surrounding strip. Events of a suggestion's buttons include it. */
  stripTitle?: object | undefined;
  cardStripDirection?: string | undefined;
  isSelectable: boolean;
  selected: boolean;
  /** Counts from 0, but is shown and reported from 1. */
  index?: number | undefined;
  showFavorite: boolean;
}

/** Detail of "cardToggleFavorite" and "cardToggleTask". The key is the item's own object, not a copy. */
export interface CardDetail<Item extends CardItem = TemplateItem> {
  readonly itemKey: Item['itemKey'];
}

/**
 * `action` is a copy of the chosen menu item, or a tapped phone number or email address. `itemKey` belongs to the record
 * for which the menu was opened.
 */
export interface CardContextualActionDetail<Item extends CardItem = TemplateItem> extends CardDetail<Item> {
  readonly action: PickedAction<ContextualAction> | ButtonAction;
}

export interface CardSelectionDetail<Item extends CardItem = TemplateItem> extends CardDetail<Item> {
  readonly index: number;
}

/** Buttons of a proposal send only their action. */
export interface CardButtonActionDetail<Item extends CardItem = SuggestionCard> extends Partial<CardDetail<Item>> {
  readonly action: ButtonAction;
  readonly related?: object | undefined;
}
