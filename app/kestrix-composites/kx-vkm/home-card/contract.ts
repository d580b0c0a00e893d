import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { SuggestionKey } from '../../../templates/suggestions/suggestionCards.ts';
import type { CardLists, CardSetting, HomeCardItem } from './item.ts';

export interface HomeCardProperties {
  /** Another one draws the card again, in the same elements. */
  item?: HomeCardItem | undefined;
  /** The kind of card, else that of the first item's setting. Read once: another kind takes another element. */
  resourceName?: string | undefined;
  /** What the codes of appointments mean. May come after the item. */
  lovData?: CardLists | undefined;
  /** Accepted, and not read. */
  cardType?: string | undefined;
  /** In the view in which cards are chosen, those without content are drawn too. Read once. */
  showHideView?: boolean | undefined;
  /** While the host waits for the item, the card shows its shape alone. */
  skeleton?: boolean | undefined;
}

/** Of "cardAction": the user wants what is behind the card. */
export interface CardActionDetail {
  /** The resource, or "visualization". */
  readonly type: string;
  readonly header: string;
  /** The setting of the element's first item. */
  readonly card?: CardSetting | undefined;
  /** In place of `card`: all appointments are wanted, not the one shown. */
  readonly renderList?: true;
}

export const suggestionActions = ['actOnSuggestion', 'dismissSuggestion', 'viewAllSuggestions'] as const;
export type SuggestionAction = (typeof suggestionActions)[number];

/** Of "cardButtonAction": a button of the suggestion was pressed. A dismissed card has hidden itself already. */
export interface CardButtonActionDetail {
  readonly action: Readonly<Record<'id' | 'value' | 'actionTargetValue', SuggestionAction>>;
  readonly itemKey: ReadonlyObservable<SuggestionKey | undefined>;
}

/** Neither bubbles: hosts listen on the element. */
export interface HomeCardEvents {
  readonly cardAction: CardActionDetail;
  readonly cardButtonAction: CardButtonActionDetail;
}
