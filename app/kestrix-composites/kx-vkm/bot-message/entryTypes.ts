import type { ObservableArray, ReadonlyObservable } from 'kxs/kxobservable';
import type { bot, model } from 'vkcore';
import type { ChildObject } from '../../../navigation/navigationParameters.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { HomeCardItem } from '../home-card/index.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';

/** A button below what the assistant says. */
export interface BotOption {
  readonly label: string;
  /** What the user could say instead. */
  readonly value?: string;
  readonly payload?: bot.BotPostbackPayload;
  /** Stands in the user's bubble in place of the label. */
  readonly userInputText?: string;
  /** The way out, behind all others. */
  readonly invertColor?: boolean;
  readonly isSavedSearch?: boolean;
  readonly displayType?: 'action';
  readonly icon?: string;
  /** This and the next four are for buttons that open a form. */
  readonly type?: string;
  readonly resourceName?: string | undefined;
  readonly rows?: model.CollectionOfRows | undefined;
  readonly child?: string | undefined;
  readonly confirmResponse?: boolean;
}

interface Answerable {
  /** Whether buttons and cards still answer the assistant. Without it they do. */
  readonly isOpen?: ReadonlyObservable<boolean>;
}

export interface UserPayload {
  readonly payload?: string | undefined;
  readonly displayLabel?: string | undefined;
}

export interface TextPayload extends Answerable {
  readonly id?: number | string;
  readonly payload?: string | undefined;
  readonly isBot?: true;
  /** Lines of a bubble of their own. */
  readonly payloadList?: readonly string[];
  readonly displayList?: readonly BotOption[];
}

export interface HomePayload extends HomeCardItem {
  readonly isBot?: true;
  readonly cardType?: string;
}

export interface RecordsPayload extends Answerable {
  readonly items?: ObservableArray<TemplateItem>;
  readonly templateType?: string | undefined;
  readonly title?: StripTitle | undefined;
  /** The records are items of this child collection of `parentRow`. */
  readonly child?: string | undefined;
  readonly childProps?: (ChildObject & { readonly label?: string }) | undefined;
  readonly resourceName?: string | undefined;
  readonly parentRow?: model.Row | undefined;
  readonly rows?: model.CollectionOfRows | undefined;
  /** Proposals, which stand in the place of the rows. */
  readonly suggestionRows?: model.CollectionOfRows | undefined;
}

/** One entry of the chat, as `kx-vkm-bot-message` draws it. */
export type BotMessageItem =
  | { readonly type: 'user'; readonly data: UserPayload; readonly drillDown?: false }
  | { readonly type: 'header' | 'error'; readonly data: TextPayload; readonly drillDown?: false }
  | { readonly type: 'home'; readonly data: HomePayload; readonly drillDown: true }
  /** With `drillDown` a tap opens a record, without it chooses one. */
  | { readonly type?: undefined; readonly data: RecordsPayload; readonly drillDown: boolean };
