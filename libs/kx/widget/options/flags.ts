import type { UpdatedFrom } from '../../elements/propertyChange.ts';

/** How an option is written, and what listeners hear of it. */
export interface OptionFlags {
  /** Writes also the value that the option has already. */
  readonly changed?: boolean | undefined;
  readonly _context?: OptionContext | undefined;
  /** The path inside the option, where only a member of it is written. Added by `option`. */
  readonly subkey?: string | undefined;
  readonly subproperty?: { readonly path: string; readonly value: unknown } | undefined;
}

export interface OptionContext {
  /** The widget writes by itself: no `_setOption` takes part, and the event says "internal". */
  readonly internalSet?: boolean;
  readonly skipEvent?: boolean;
  /** Whether two-way bindings take the value over. Without it, they do when an event of the user stands behind it. */
  readonly writeback?: boolean;
  readonly readOnly?: boolean;
  readonly originalEvent?: Event | undefined;
  readonly optionMetadata?: Readonly<Record<string, unknown>>;
  /** More for the detail of the event. */
  readonly extraData?: Readonly<Record<string, unknown>>;
  /** A placeholder that shows a hint, and not the page's own. */
  readonly internalMessagingSet?: boolean;
  /** A value beside which the messages of a form control still hold. */
  readonly doNotClearMessages?: boolean;
}

/** What "optionChange" tells. */
export interface OptionChange {
  readonly option: string;
  readonly value: unknown;
  readonly previousValue: unknown;
  readonly subproperty?: { readonly path: string; readonly value: unknown; readonly previousValue: unknown };
  readonly updatedFrom: UpdatedFrom;
  readonly optionMetadata: OptionMetadata;
  readonly [extra: string]: unknown;
}

export interface OptionMetadata {
  readonly writeback: 'shouldWrite' | 'shouldNotWrite';
  readonly readOnly?: boolean;
  readonly [extra: string]: unknown;
}
