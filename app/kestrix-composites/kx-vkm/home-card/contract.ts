import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { SuggestionKey } from '../../../templates/suggestions/suggestionCards.ts';
import type { CardLists, CardSetting, HomeCardItem } from './item.ts';

export interface HomeCardProperties {
  /** Another item updates the card without replacing its elements. */
  item?: HomeCardItem | undefined;
  /**
   * Type of the card. Defaults to the type in the first item's setting. Read once, so another type needs a new element.
   */
  resourceName?: string | undefined;
  /** Meanings of the codes in appointments. May arrive after the item. */
  lovData?: CardLists | undefined;
  /** Accepted but ignored. */
  cardType?: string | undefined;
  /** True in the view where users hide and reorder cards. Cards without content are shown there too. Read once. */
  showHideView?: boolean | undefined;
  /** True while the host loads the item. The card then shows a placeholder. */
  skeleton?: boolean | undefined;
}

/** Detail of "cardAction", emitted when the user opens the card. */
export interface CardActionDetail {
  /** Name of the resource, or "visualization". */
  readonly type: string;
  readonly header: string;
  /** Setting of the element's first item. */
  readonly card?: CardSetting | undefined;
  /** Replaces `card` if the user wants all appointments instead of the shown one. */
  readonly renderList?: true;
}

export const suggestionActions = ['actOnSuggestion', 'dismissSuggestion', 'viewAllSuggestions'] as const;
export type SuggestionAction = (typeof suggestionActions)[number];

/**
 * Detail of "cardButtonAction", emitted when the user presses a button of a suggestion. A dismissed card has already
 * hidden itself.
 */
export interface CardButtonActionDetail {
  readonly action: Readonly<Record<'id' | 'value' | 'actionTargetValue', SuggestionAction>>;
  readonly itemKey: ReadonlyObservable<SuggestionKey | undefined>;
}

/** These events don't bubble. Hosts listen on the element. */
export interface HomeCardEvents {
  readonly cardAction: CardActionDetail;
  readonly cardButtonAction: CardButtonActionDetail;
}
