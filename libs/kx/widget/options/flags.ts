import type { UpdatedFrom } from '../../elements/propertyChange.ts';

/** Controls how an option is written, and what the event for it contains. */
export interface OptionFlags {
  /** Also writes the value if it is the same as before. */
  readonly changed?: boolean | undefined;
  readonly _context?: OptionContext | undefined;
  /** Path inside the option if only a member is written. Set by `option`. */
  readonly subkey?: string | undefined;
  readonly subproperty?: { readonly path: string; readonly value: unknown } | undefined;
}

export interface OptionContext {
  /** True if the widget writes the option itself. `_setOption` isn't called, and the event says "internal". */
  readonly internalSet?: boolean;
  readonly skipEvent?: boolean;
  /** Whether two-way bindings write the value to the view model. By default, they do if there is an `originalEvent`. */
  readonly writeback?: boolean;
  readonly readOnly?: boolean;
  readonly originalEvent?: Event | undefined;
  readonly optionMetadata?: Readonly<Record<string, unknown>>;
  /** Additional members for the detail of the event. */
  readonly extraData?: Readonly<Record<string, unknown>>;
  /** True if a placeholder is set to show a hint, not by the application. */
  readonly internalMessagingSet?: boolean;
  /** True if a form control keeps its messages despite the new value. */
  readonly doNotClearMessages?: boolean;
}

/** Detail of the event "optionChange". */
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
