import type { AnimatedComponent } from '../../kernel/animation/startAnimation.ts';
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
  /** Whether messages and help stand below the control. Otherwise its label tells that it is required, and of its help. */
  _IsUserAssistanceInline(): boolean;
  /** Sets the attribute alone; null removes it. */
  _SetPlaceholder(text: string | null): void;
  _HasPlaceholderSet(): boolean;
  /** Counts the placeholder as the page's own, which stays when the messaging starts over. */
  _KeepPlaceholder(): void;
  /** Gets a promise that settles once a change of the messages is shown. */
  _NotifyMessagingStrategyQueueAction?(shown: Promise<void>): void;
}
