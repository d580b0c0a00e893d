import { defaultsIn } from '../../elements/element.ts';
import { boolean, either, list, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { MessageRecord } from '../../locale/message.ts';
import type { AsyncValidator, ValidatorLike } from '../../locale/validation/validator.ts';
import type { OptionsIn, OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { WidgetCallback } from '../../widget/events.ts';

/** One way in which a part of the assistance is shown, or several, the best first. */
const ways = either(string, list(string));

const messageTexts = { messageDetail: string, messageSummary: string };

/** The texts of all form controls that a page can replace. */
export const fieldTranslations = {
  regexp: record(messageTexts),
  /** What is said of a value that is missing. */
  required: record({ hint: string, ...messageTexts }),
};

/** The properties that all form controls have. Each control adds its `value`. */
export const fieldProperties = {
  asyncValidators: list(object<AsyncValidator>()).or([]),
  /** Ids, divided by blanks. */
  describedBy: string,
  disabled: boolean.or(false),
  displayOptions: record({
    converterHint: ways,
    helpInstruction: ways.or(['notewindow']),
    messages: ways,
    validatorHint: ways,
  }),
  /** The instruction is shown in the note window. */
  help: record({ instruction: string.or('') }),
  /** Help at the label; the source is the address of a page. */
  helpHints: record({ definition: string.or(''), source: string.or('') }),
  labelEdge: oneOf('inside', 'none', 'provided').consumes('labelEdge'),
  labelHint: string.or(''),
  labelledBy: string,
  /** Messages of the page, which go with the next change of the value. */
  messagesCustom: list(object<MessageRecord>()).or([]).writeback(),
  placeholder: string,
  readonly: boolean.or(false).consumes('readonly').asOption('readOnly'),
  required: boolean.or(false),
  userAssistanceDensity: oneOf('compact', 'efficient', 'reflow').or('reflow').consumes('userAssistanceDensity'),
  /**
   * "pending" while a text is read or checked. "invalidHidden" means that something required is missing and nobody was
   * told so yet.
   */
  valid: oneOf('invalidHidden', 'invalidShown', 'pending', 'valid').readOnly().writeback(),
  validators: list(object<ValidatorLike>()).or([]),
};

export const fieldMethods = [
  'getNodeBySubId',
  'getSubIdByNode',
  'refresh',
  'reset',
  'showMessages',
  'validate',
] as const;

export const fieldDefaults = defaultsIn(fieldProperties);

export type ValidState = ValueOf<typeof fieldProperties.valid>;
export type RequiredTexts = ValueOf<typeof fieldTranslations.required>;
export type HelpSource = ValueOf<typeof fieldProperties.helpHints>;

/** Elements have an instruction; plain widgets have help at their label. */
export interface HelpOption extends HelpSource {
  readonly instruction?: string | null;
}

type Ways = ValueOf<typeof ways> | null;

export interface DisplayOptions extends ValueOf<typeof fieldProperties.displayOptions> {
  /** On plain widgets. */
  readonly title?: Ways;
}

type WithPlainForm = 'displayOptions' | 'help';

/** What all form controls have, and what only plain widgets have besides. */
export interface EditableValueOptions extends Omit<OptionsIn<typeof fieldProperties>, WithPlainForm> {
  /** Written only when it is valid, or by the page. */
  value?: unknown;
  /** The text as it stands in the control. Read only, like the next two. */
  rawValue?: unknown;
  messagesShown?: readonly MessageRecord[];
  messagesHidden?: readonly MessageRecord[];
  /** A converter, what names one, or a promise of it. */
  converter?: unknown;
  displayOptions?: DisplayOptions | null;
  help?: HelpOption | null;
  /** The title of the note window of a plain widget. */
  title?: string | null;
  /** A regular expression for the whole text of a plain field. */
  pattern?: string | null;
  animateStart?: WidgetCallback | null;
  animateEnd?: WidgetCallback | null;
}

/** The options of the control behind an element. */
export type ControlOptionsOf<Declared> = Omit<OptionsOf<Declared>, WithPlainForm> & EditableValueOptions;
