import type { MessageRecord } from '../../locale/message.ts';
import type { WidgetCallback } from '../../widget/events.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';

/**
 * "pending" while a text is read or checked. "invalidHidden" means that something required is missing and nobody was told
 * so yet.
 */
export type ValidState = 'valid' | 'pending' | 'invalidHidden' | 'invalidShown';

/** By what each part of the assistance is shown: one way, or several, the best first. */
export interface DisplayOptions {
  readonly messages?: string | readonly string[];
  readonly converterHint?: string | readonly string[];
  readonly validatorHint?: string | readonly string[];
  /** On elements. */
  readonly helpInstruction?: string | readonly string[];
  /** On plain widgets. */
  readonly title?: string | readonly string[];
}

/** What is said of a value that is missing, instead of the framework's texts. */
export interface RequiredTexts {
  readonly hint?: string | null;
  readonly messageSummary?: string | null;
  readonly messageDetail?: string | null;
}

/** What all form controls have. Some of it only means something once a control declares it. */
export interface EditableValueOptions extends BaseOptions {
  /** Written only when it is valid, or by the page. */
  value?: unknown;
  /** The text as it stands in the control. Read only, like the next three. */
  rawValue?: unknown;
  valid?: ValidState;
  messagesShown?: readonly MessageRecord[];
  messagesHidden?: readonly MessageRecord[];
  /** Messages of the page, which go with the next change of the value. */
  messagesCustom?: readonly MessageRecord[];
  /** A converter, what names one, or a promise of it. */
  converter?: unknown;
  validators?: readonly unknown[] | null;
  asyncValidators?: readonly unknown[] | null;
  required?: boolean;
  readOnly?: boolean;
  placeholder?: string | null;
  /** Ids, divided by blanks. */
  describedBy?: string | null;
  labelledBy?: string | null;
  labelHint?: string | null;
  labelEdge?: 'inside' | 'none' | 'provided' | null;
  displayOptions?: DisplayOptions | null;
  help?: HelpOption | null;
  helpHints?: HelpSource | null;
  /** The title of the note window of a plain widget. */
  title?: string | null;
  userAssistanceDensity?: 'reflow' | 'efficient' | 'compact';
  animateStart?: WidgetCallback;
  animateEnd?: WidgetCallback;
}

export interface HelpSource {
  readonly definition?: string | null;
  /** Address of a page. */
  readonly source?: string | null;
}

/** Elements have an instruction, which the note window shows; plain widgets have help at their label. */
export interface HelpOption extends HelpSource {
  readonly instruction?: string | null;
}
