import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { SheetChoice } from '../action-sheet/actionSheetOptions.ts';

/** A value, or an observable that the header follows. */
type Live<Value> = Value | undefined | ReadonlyObservable<Value | undefined>;

/** An entry of one of the header's menus. It comes back to the screen as it is. */
export interface HeaderAction extends SheetChoice {
  readonly value?: string | undefined;
}

export interface HeaderTitle {
  readonly value?: Live<string>;
  /** Drawn before a subtitle. A title stands alone. */
  readonly icon?: Live<string>;
  /** Says what the create button creates. */
  readonly labelSingular?: Live<string>;
}

/**
 * With a label it is the button of a footer, for which the screen leaves `--footer-room`. With the icon "plus" it is the
 * leaf beside the dock. With any other icon it stays in the header.
 */
export interface SecondaryAction {
  readonly icon?: Live<string>;
  readonly iconClasses?: Live<string>;
  readonly label?: Live<string>;
  /** What a control that shows its icon alone is called. */
  readonly ariaLabel?: string;
  readonly hidden?: Live<boolean>;
  /** What it began is not over. Until then it can't be pressed again. */
  readonly busy?: Live<boolean>;
  /** True unless it says otherwise. */
  readonly rendered?: Live<boolean>;
  /** The screen has no dock beside which the leaf could stand. */
  readonly staysInHeader?: boolean;
  /** With any, the control opens them in the action sheet. */
  readonly actions?: Live<readonly HeaderAction[]>;
}

/** A chip below the title. */
export interface SavedSearchChoice {
  /** The name of the one in force. */
  readonly label: Live<string>;
  /** Without any, the screen answers "toggleSavedSearch" with a chooser of its own. */
  readonly choices?: Live<readonly SheetChoice[]>;
}

export interface SlimHeaderProps {
  readonly title?: HeaderTitle | Live<string>;
  readonly subtitle?: HeaderTitle | Live<string>;
  /** The way back. Screens without one get the large title. */
  readonly primaryAction?: { readonly icon: Live<string> } | undefined;
  readonly secondaryAction?: SecondaryAction | undefined;
  readonly savedSearch?: SavedSearchChoice | undefined;
  /** For the log of usage. */
  readonly objectName?: Live<string>;
}

export interface SlimHeaderProperties {
  allowSearch: 'text' | 'scan' | 'none' | undefined;
  props: SlimHeaderProps | undefined;
  otherActions: readonly HeaderAction[] | undefined;
  /** Each change closes and empties the search, without an event. */
  resetFlag: unknown;
}

export interface SearchActionDetail {
  readonly searchText: string;
  /** Only after typing: the field was emptied by its icon since the last cancel. */
  readonly clearedText?: boolean;
  readonly searchCancelled?: true;
}

/** The details of the header's events, by name. None bubbles. */
export interface SlimHeaderEvents {
  readonly primaryAction: null;
  readonly titleAction: null;
  readonly searchAction: SearchActionDetail;
  readonly secondaryAction: HeaderAction | null;
  readonly otherAction: { readonly action: HeaderAction };
  readonly toggleSavedSearch: null;
  readonly changeSavedSearch: SheetChoice;
}
