import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ComponentValidity } from './componentValidity.ts';

/** Content to show. Controls pass only changed members, and the others keep their values. */
export interface MessagingContent {
  readonly validityState?: ComponentValidity;
  readonly converterHint?: string;
  readonly validatorHint?: readonly string[];
  readonly title?: string;
  readonly hasNoValueToggled?: boolean;
}

/** Members that messaging needs from its form control. */
export interface MessagedControl {
  /** "displayOptions", "compact", or a density of the theme. */
  _getResolvedUserAssistance(): string;
  _ResolveLabelEdgeStrategyType(): string;
  _getValidatorHintsMC(): MessagingContent;
  /** Requests the hints of asynchronous validators, which arrive with a later update. */
  _initAsyncValidatorMessagingHint(): void;
  /** Returns the outermost element of the control. */
  widget(): HTMLElement;
  readOption(path: string): unknown;
  writeOption(path: string, value: unknown, flags?: OptionFlags): unknown;
}
