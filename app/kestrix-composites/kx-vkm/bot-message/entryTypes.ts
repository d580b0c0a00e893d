import type { ObservableArray, ReadonlyObservable } from 'kxs/kxobservable';
import type { bot, model } from 'vkcore';
import type { ChildObject } from '../../../shell/navigationParameters.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import type { CardLists, HomeCardItem } from '../home-card/index.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';

/** Button below a message of the assistant. */
export interface BotOption {
  readonly label: string;
  /** Text that the user could type instead of tapping the button. */
  readonly value?: string;
  readonly payload?: bot.BotPostbackPayload;
  /** Shown in the user's bubble instead of the label. */
  readonly userInputText?: string;
  /** True for alternatives to answering the question, such as skipping it. They come last. */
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
  /** Whether taps on buttons and cards still answer the assistant's question. Default: true. */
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
  /** Lines in a separate bubble. */
  readonly payloadList?: readonly string[];
  /** Read aloud instead of `payloadList`. */
  readonly spokenLines?: readonly string[];
  readonly displayList?: readonly BotOption[];
}

export interface HomePayload extends HomeCardItem {
  readonly isBot?: true;
  readonly cardType?: string;
  readonly lovData?: CardLists;
}

export interface RecordsPayload extends Answerable {
  readonly items?: ObservableArray<TemplateItem>;
  readonly templateType?: string | undefined;
  readonly title?: StripTitle | undefined;
  /** Name of the child collection of `parentRow` that contains the records. */
  readonly child?: string | undefined;
  readonly childProps?: (ChildObject & { readonly label?: string }) | undefined;
  readonly resourceName?: string | undefined;
  readonly parentRow?: model.Row | undefined;
  readonly rows?: model.CollectionOfRows | undefined;
  /** Suggestions, which replace `rows`. */
  readonly suggestionRows?: model.CollectionOfRows | undefined;
}

/** Entry of the chat, as `kx-vkm-bot-message` renders it. */
export type BotMessageItem =
  | { readonly type: 'user'; readonly data: UserPayload; readonly drillDown?: false }
  | { readonly type: 'header' | 'error'; readonly data: TextPayload; readonly drillDown?: false }
  | { readonly type: 'home'; readonly data: HomePayload; readonly drillDown: true }
  /** With `drillDown`, a tap opens the record. Otherwise, it chooses the record. */
  | { readonly type?: undefined; readonly data: RecordsPayload; readonly drillDown: boolean };
