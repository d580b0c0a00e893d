import type { AnimatedComponent } from '../../kernel/animation/startAnimation.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { MessagedControl } from '../../messages/strategies/messagingContent.ts';

/**
 * A form control as seen by the classes that show its messages, hints, help and label. They read these options with
 * `readOption`: "disabled", "readOnly", "required", "help", "helpHints", "userAssistanceDensity", "placeholder",
 * "displayOptions".
 */
export interface AssistedControl extends MessagedControl, AnimatedComponent {
  readonly widgetName: string;
  _IsCustomElement(): boolean;
  /** The custom element, or the element of a plain widget. */
  _getRootElement(): HTMLElement;
  /** Element with the displayed text and the ARIA attributes. */
  _GetContentElement(): HTMLElement;
  /** Wraps the content element and everything beside it. Null for plain widgets. */
  _GetFormControlContainer(): HTMLElement | null;
  /** Innermost wrapper of the content element. Null if the control has none. */
  _GetContentWrapper(): HTMLElement | null;
  /** Element that the note window opens beside. */
  _GetMessagingPositionElement(): HTMLElement;
  _IsTextFieldComponent(): boolean;
  /** Prefix for the class names of the control's parts, such as "kx-inputtext" in "kx-inputtext-label". */
  _GetDefaultStyleClass(): string;
  /** True if the role of the content element doesn't allow "aria-required". */
  _AriaRequiredUnsupported(): boolean;
  /** Whether help is always shown, or only while the control has the focus. */
  _ShowHelpHints(): 'focus' | 'always';
  _ShowHelpHintsLocation(): 'inline';
  /** Changes only the attribute, not the option. Null removes it. */
  _SetPlaceholder(text: string | null): void;
  _HasPlaceholderSet(): boolean;
  /** Treats the placeholder as the application's, so that it isn't cleared when the messaging restarts. */
  _KeepPlaceholder(): void;
  /** Receives a promise that settles when changed messages are shown. */
  _NotifyMessagingStrategyQueueAction?(shown: Promise<void>): void;
}

export type MaybeConverter = ConverterLike | null;

/**
 * A form control as seen by its helper classes. Widgets can override these members, so helpers must always call them
 * instead of doing the same themselves.
 */
export interface FieldControl extends AssistedControl {
  GetFocusElement(): HTMLElement;
  /** Returns the value of an option if it's a string, otherwise an empty string. */
  readText(name: string): string;
  /** Displayed value, usually a string. */
  _GetDisplayValue(): unknown;
  _SetDisplayValue(value: unknown): void;
  /** Updates `rawValue` to match the displayed value. */
  _SetRawValue(displayValue: unknown, event?: Event | null): void;
  /** Throws when the converter can't parse the text. */
  _parseValue(displayValue: unknown, event?: Event | null, setPending?: boolean): unknown;
  /** Formats a value for display. Throws when the converter can't format it. */
  _FormatValue(value: unknown): unknown;
  _CanSetValue(): boolean;
  /** Text that may appear in descriptions of busy states. Password fields return an empty text. */
  _GetTextForLog(displayValue: unknown): string;
  /** Returns a promise while the converter is loading. */
  _GetConverter(): MaybeConverter | Promise<MaybeConverter>;
  /** The control's built-in validators, by name. They run before the application's. */
  _GetImplicitValidators(): Readonly<Record<string, ValidatorLike>>;
  _GetNormalizedValidatorsFromOption(): readonly ValidatorLike[];
  _GetNormalizedAsyncValidatorsFromOption(): readonly ValidatorLike[];
  _getImplicitRequiredValidator(): ValidatorLike;
  _IsRequired(): boolean;
  /** Text of the labels, which validators use as the field's name in messages. */
  _GetLabelText(): string | null;
  /** Element that opens the assistance when the user focuses, hovers or presses it. */
  _GetMessagingLauncherElement(): HTMLElement;
  /** True if the user types the value. Only then is a hint about its format useful. */
  readonly _acceptsTypedText: boolean;
  /** Marks the page as busy until the returned function is called. */
  _AddBusyState(what: string): () => void;
}
