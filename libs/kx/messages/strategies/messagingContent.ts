import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ComponentValidity } from './componentValidity.ts';

/** What there is to show. Controls hand over what is new, and the rest stays. */
export interface MessagingContent {
  readonly validityState?: ComponentValidity;
  readonly converterHint?: string;
  readonly validatorHint?: readonly string[];
  readonly title?: string;
  readonly hasNoValueToggled?: boolean;
}

/** What the messaging needs of its form control. */
export interface MessagedControl {
  /** "displayOptions", "compact", or a density of the theme. */
  _getResolvedUserAssistance(): string;
  _ResolveLabelEdgeStrategyType(): string;
  _getValidatorHintsMC(): MessagingContent;
  /** Fetches the hints of asynchronous validators, which come with a later update. */
  _initAsyncValidatorMessagingHint(): void;
  /** The outermost element of the control. */
  widget(): HTMLElement;
  readOption(path: string): unknown;
  writeOption(path: string, value: unknown, flags?: OptionFlags): unknown;
}
