import type { AnimatedComponent } from '../../kernel/animation/startAnimation.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { MessagedControl } from '../../messages/strategies/messagingContent.ts';

/**
 * A form control as seen by the classes that show its messages, hints, help and label. They read its options with `readOption`:
 * "disabled", "readOnly", "required", "help", "helpHints", "userAssistanceDensity", "placeholder", "displayOptions".
 */
export interface AssistedControl extends MessagedControl, AnimatedComponent {
  readonly widgetName: string;
  _IsCustomElement(): boolean;
  /** The custom element, or the element of a plain widget. */
  _getRootElement(): HTMLElement;
  /** Holds the text that the user sees, and the ARIA attributes. */
  _GetContentElement(): HTMLElement;
  /** Around the content element and what stands beside it; plain widgets have none. */
  _GetFormControlContainer(): HTMLElement | null;
  /** Right around the content element, in controls that have such an element. */
  _GetContentWrapper(): HTMLElement | null;
  /** What the note window opens beside. */
  _GetMessagingPositionElement(): HTMLElement;
  _IsTextFieldComponent(): boolean;
  /** Begins the classes of the control's parts, as "kx-inputtext" does "kx-inputtext-label". */
  _GetDefaultStyleClass(): string;
  /** The role of the content element allows no "aria-required". */
  _AriaRequiredUnsupported(): boolean;
  /** Whether help is there only while the control has the focus. */
  _ShowHelpHints(): 'focus' | 'always';
  _ShowHelpHintsLocation(): 'inline';
  /** Sets the attribute alone; null removes it. */
  _SetPlaceholder(text: string | null): void;
  _HasPlaceholderSet(): boolean;
  /** Counts the placeholder as the page's own, which stays when the messaging starts over. */
  _KeepPlaceholder(): void;
  /** Gets a promise that settles once a change of the messages is shown. */
  _NotifyMessagingStrategyQueueAction?(shown: Promise<void>): void;
}

export type MaybeConverter = ConverterLike | null;

/** A form control as its parts know it. Widgets override its hooks, so the parts never go past them. */
export interface PartedControl extends AssistedControl {
  GetFocusElement(): HTMLElement;
  /** An option that is a text, or an empty one. */
  readText(name: string): string;
  /** What the user sees as the value; a text as a rule. */
  _GetDisplayValue(): unknown;
  _SetDisplayValue(value: unknown): void;
  /** Keeps `rawValue` equal to what the user sees. */
  _SetRawValue(displayValue: unknown, event?: Event | null): void;
  /** Throws when the converter can't read the text. */
  _parseValue(displayValue: unknown, event?: Event | null, setPending?: boolean): unknown;
  /** What the control shows for a value. Throws when the converter can't write it. */
  _FormatValue(value: unknown): unknown;
  _CanSetValue(): boolean;
  /** What may be told of a text to those who look for what the page waits for. */
  _GetTextForLog(displayValue: unknown): string;
  /** A promise while the converter loads. */
  _GetConverter(): MaybeConverter | Promise<MaybeConverter>;
  /** Checks that the control adds by itself, by name. They run before those of the page. */
  _GetImplicitValidators(): Readonly<Record<string, ValidatorLike>>;
  _GetNormalizedValidatorsFromOption(): readonly ValidatorLike[];
  _GetNormalizedAsyncValidatorsFromOption(): readonly ValidatorLike[];
  _getImplicitRequiredValidator(): ValidatorLike;
  _IsRequired(): boolean;
  /** What the labels say; the validators name the field by it. */
  _GetLabelText(): string | null;
  /** What the user has to reach to be shown the assistance. */
  _GetMessagingLauncherElement(): HTMLElement;
  /** Whether the user types the value. Only there does it matter how one is written. */
  readonly _isTyped: boolean;
  /** Makes callers wait that ask whether the page is ready. */
  _AddBusyState(what: string): () => void;
}
