import type { Changeable } from '../../../../layout/layoutField.ts';
import type { TemplateItem } from '../../../../templates/templateItem.ts';
import type { CardContextualActionDetail, CardDetail, CardItem, CardSelectionDetail } from '../../card/cardTypes.ts';

/** Names the list that a strip shows. Events hand back the very object, with whatever else the host keeps in it. */
export interface StripTitle {
  readonly name?: string | undefined;
  readonly label?: string | undefined;
  readonly labelSingular?: string | undefined;
  readonly count?: Changeable<number | undefined>;
  /** The server has more than were counted. */
  readonly isCutOff?: Changeable<boolean>;
}

/** Why nobody can say what a list holds. Empty where somebody can. */
export type StripLack = '' | 'waiting' | 'failed' | 'unknown';

export interface StripProperties<Item extends CardItem = CardItem> {
  /** The strip moves the primary record, or the owner, to the front of this very list, though not in the chat. */
  items?: readonly Item[] | undefined;
  stripTitle?: StripTitle | undefined;
  cardType: string;
  showCreate?: boolean | undefined;
  /** In a form: a row below the cards offers to add one. */
  isEdit?: boolean | undefined;
  hideCount?: boolean | undefined;
  /** Stands in the place of the count. After "failed", the strip offers to try again. */
  lack?: StripLack | undefined;
  isChild?: boolean | undefined;
  /** "bot" in a message of the assistant. */
  mode?: string | undefined;
  allowSelection?: boolean | undefined;
  componentId?: string | undefined;
  typeItem?: string | undefined;
}

interface Related<Title> {
  readonly related: Title;
}

export type StripItemSelectionDetail<Title = StripTitle> = CardDetail & Related<Title>;
export type StripCardSelectionDetail<Title = StripTitle> = CardSelectionDetail & Related<Title>;
export type StripContextualActionDetail<Title = StripTitle> = CardContextualActionDetail & Related<Title>;

/** Of "toggleFavorite" and "toggleTask". */
export interface StripToggleDetail<Title = StripTitle> extends CardDetail<TemplateItem> {
  readonly relatedObject: Title;
}
