import type { model } from 'vkcore';
import type { ItemKey } from '../../../shell/navigationParameters.ts';
import type { CardContextualActionDetail } from '../card/index.ts';
import type { CardActionDetail } from '../home-card/index.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';
import type { BotOption, RecordsPayload } from './entryTypes.ts';

export interface BotMessageProperties {
  /**
   * Type of the entry: "user", "header", "error", "home", or undefined for records. This and the next two properties
   * are read once.
   */
  payloadType?: string | undefined;
  payload?: object | undefined;
  drillDown?: boolean | undefined;
}

/** Additional event details for items of a child collection. */
export interface ChildDetails extends Pick<RecordsPayload, 'resourceName' | 'parentRow' | 'childProps'> {
  /** Name of the child collection. */
  readonly isChild?: string | undefined;
}

/**
 * The user tapped a record, to open it or to choose it. `index` is the record's position in the message's rows, from 0.
 */
export interface RecordSelection extends ChildDetails {
  readonly itemKey: ItemKey | undefined;
  readonly related: StripTitle | undefined;
  readonly drillDown: boolean;
  readonly row?: model.Row | undefined;
  readonly index?: number;
  readonly home?: undefined;
}

export interface HomeSelection extends CardActionDetail {
  readonly drillDown: true;
  readonly home: true;
}

export interface ContextualSelection extends ChildDetails {
  readonly action: CardContextualActionDetail['action'];
  readonly itemKey: ItemKey | undefined;
  readonly related: StripTitle | undefined;
  readonly row: model.Row | undefined;
}

export interface RecordToggle {
  readonly itemKey: ItemKey | undefined;
  readonly relatedObject: StripTitle | undefined;
  readonly rows: model.CollectionOfRows | undefined;
}

export interface ObjectiveToggle extends Pick<RecordsPayload, 'resourceName' | 'rows'> {
  readonly itemKey: ItemKey | undefined;
}

/** Includes the members of the strip's title. */
export interface ShowMoreDetail extends StripTitle, ChildDetails {
  readonly rows: model.CollectionOfRows | undefined;
}

/** None of these events bubble. The chat listens on the element. */
export interface BotMessageEvents {
  readonly itemSelection: RecordSelection | HomeSelection;
  /** The user tapped the number of a card. `index` counts from 1. */
  readonly cardSelection: {
    readonly itemKey: ItemKey | undefined;
    readonly related: StripTitle | undefined;
    readonly index: number;
    readonly row?: model.Row | undefined;
  };
  readonly contextualActionSelection: ContextualSelection;
  readonly toggleFavorite: RecordToggle;
  readonly toggleTask: RecordToggle;
  readonly toggleObjective: ObjectiveToggle;
  readonly showMore: ShowMoreDetail;
  /** The payload's own option object, not a copy. */
  readonly displayListSelection: BotOption;
}

export type BotMessageEvent<Type extends keyof BotMessageEvents> = CustomEvent<BotMessageEvents[Type]>;
