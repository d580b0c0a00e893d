import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { SheetChoice } from '../../../dialogs/actionSheetOptions.ts';

/** A value, or an observable that the header follows. */
type MaybeObservable<Value> = Value | undefined | ReadonlyObservable<Value | undefined>;

/** Entry of one of the header's menus. Events return the same object. */
export interface HeaderAction extends SheetChoice {
  readonly value?: string | undefined;
}

export interface HeaderTitle {
  readonly value?: MaybeObservable<string>;
  /** Shown before a subtitle. Titles have no icon. */
  readonly icon?: MaybeObservable<string>;
  /** Name of the records that the create button creates. */
  readonly labelSingular?: MaybeObservable<string>;
}

/**
 * With a label, the action is the button of a `kx-vkm-form-footer`. With the icon "plus", it's the leaf-shaped button
 * beside the dock. With any other icon, it's in the header.
 */
export interface SecondaryAction {
  readonly icon?: MaybeObservable<string>;
  readonly iconClasses?: MaybeObservable<string>;
  readonly label?: MaybeObservable<string>;
  /** Label of a button that only shows its icon. */
  readonly ariaLabel?: string;
  readonly hidden?: MaybeObservable<boolean>;
  /** True while the action is in progress, so that it can't be pressed again. */
  readonly busy?: MaybeObservable<boolean>;
  /** Default: true. */
  readonly rendered?: MaybeObservable<boolean>;
  /** True if the screen has no dock, so that a "plus" button has to stay in the header. */
  readonly staysInHeader?: boolean;
  /** If there are any, the button opens them in the action sheet. */
  readonly actions?: MaybeObservable<readonly HeaderAction[]>;
}

/** Chip below the title, which shows the saved search. */
export interface SavedSearchChoice {
  /** Name of the current saved search. */
  readonly label: MaybeObservable<string>;
  /** Without choices, the screen handles "toggleSavedSearch" with its own chooser. */
  readonly choices?: MaybeObservable<readonly SheetChoice[]>;
}

export interface SlimHeaderProps {
  readonly title?: HeaderTitle | MaybeObservable<string>;
  readonly subtitle?: HeaderTitle | MaybeObservable<string>;
  /** The back button. Screens without one have a large title. */
  readonly primaryAction?: { readonly icon: MaybeObservable<string> } | undefined;
  readonly secondaryAction?: SecondaryAction | undefined;
  readonly savedSearch?: SavedSearchChoice | undefined;
  /** Object type for the usage log. */
  readonly objectName?: MaybeObservable<string>;
}

export interface SlimHeaderProperties {
  allowSearch: 'text' | 'scan' | 'none' | undefined;
  props: SlimHeaderProps | undefined;
  otherActions: readonly HeaderAction[] | undefined;
  /** Each change closes and clears the search, without an event. */
  resetFlag: unknown;
}

export interface SearchActionDetail {
  readonly searchText: string;
  /** Only set for typed text. True if the user has pressed the clear icon since the last cancel. */
  readonly clearedText?: boolean;
  readonly searchCancelled?: true;
}

/** Details of the header's events, by name. These events don't bubble. */
export interface SlimHeaderEvents {
  readonly primaryAction: null;
  readonly titleAction: null;
  readonly searchAction: SearchActionDetail;
  readonly secondaryAction: HeaderAction | null;
  readonly otherAction: { readonly action: HeaderAction };
  readonly toggleSavedSearch: null;
  readonly changeSavedSearch: SheetChoice;
}
