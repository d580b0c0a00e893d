import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { ContextualAction } from '../../../layout/contextualAction.ts';
import type { SuggestionCard } from '../../../templates/suggestions/suggestionCards.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { PickedAction } from '../contextual-action-sheet/contextualActionOptions.ts';
import type { ButtonAction } from '../shared/elementEvents.ts';

export type { ButtonAction };

export type CardItem = (TemplateItem | SuggestionCard) & {
  /** Of a report: what its foot offers. */
  readonly footerAction?: ReadonlyObservable<{ readonly id?: unknown } | undefined>;
};

export interface CardProperties {
  item?: CardItem | undefined;
  /** The code of a style; without it, the item's own. */
  cardType?: string | undefined;
  /** Shows an item of a child collection: no star, no sync badge. */
  isChild?: boolean | undefined;
  /** Of the strip around the card. The buttons of a suggestion hand it back. */
  stripTitle?: object | undefined;
  cardStripDirection?: string | undefined;
  isSelectable: boolean;
  selected: boolean;
  /** From 0; shown and told from 1. */
  index?: number | undefined;
  showFavorite: boolean;
}

/** Of "cardToggleFavorite" and "cardToggleTask". The key is the very one of the item. */
export interface CardDetail<Item extends CardItem = TemplateItem> {
  readonly itemKey: Item['itemKey'];
}

/** A copy of what was picked in the card's menu, or the link to a person that was tapped. */
export interface CardContextualActionDetail<Item extends CardItem = TemplateItem> extends CardDetail<Item> {
  readonly action: PickedAction<ContextualAction> | ButtonAction;
}

export interface CardSelectionDetail<Item extends CardItem = TemplateItem> extends CardDetail<Item> {
  readonly index: number;
}

/** The buttons of a proposal send their action alone. */
export interface CardButtonActionDetail<Item extends CardItem = SuggestionCard> extends Partial<CardDetail<Item>> {
  readonly action: ButtonAction;
  readonly related?: object | undefined;
}
