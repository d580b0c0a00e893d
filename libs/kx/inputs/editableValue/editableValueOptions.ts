import { defaultsIn } from '../../elements/element.ts';
import { boolean, either, list, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { MessageRecord } from '../../locale/message.ts';
import type { AsyncValidator, ValidatorLike } from '../../locale/validation/validator.ts';
import type { OptionsIn, OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { WidgetCallback } from '../../widget/events.ts';

/** One or more ways to show a part of the assistance, in order of preference. */
const modes = either(string, list(string));

const messageTexts = { messageDetail: string, messageSummary: string };

/** Texts of all form controls that the application can replace. */
export const fieldTranslations = {
  regexp: record(messageTexts),
  /** Texts about a missing value. */
  required: record({ hint: string, ...messageTexts }),
};

/** Properties of all form controls. Each control adds its `value`. */
export const fieldProperties = {
  asyncValidators: list(object<AsyncValidator>()).or([]),
  /** Ids, separated by spaces. */
  describedBy: string,
  disabled: boolean.or(false),
  displayOptions: record({
    converterHint: modes,
    helpInstruction: modes.or(['notewindow']),
    messages: modes,
    validatorHint: modes,
  }),
  /** Instruction, shown in the note window or below the control. */
  help: record({ instruction: string.or('') }),
  /** Help text, and the URL of a page with more help. */
  helpHints: record({ definition: string.or(''), source: string.or('') }),
  labelEdge: oneOf('inside', 'none', 'provided').consumes('labelEdge'),
  labelHint: string.or(''),
  labelledBy: string,
  /** Messages of the application. They are removed when the value changes. */
  messagesCustom: list(object<MessageRecord>()).or([]).writeback(),
  placeholder: string,
  readonly: boolean.or(false).consumes('readonly').asOption('readOnly'),
  required: boolean.or(false),
  userAssistanceDensity: oneOf('compact', 'efficient', 'reflow').or('reflow').consumes('userAssistanceDensity'),
  /**
   * "pending" while a value is parsed or validated. "invalidHidden" if a required value is missing, but the user hasn't
   * been told yet.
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

/** Custom elements have an instruction. Plain widgets have help at their label. */
export interface HelpOption extends HelpSource {
  readonly instruction?: string | null;
}

type DisplayModes = ValueOf<typeof modes> | null;

export interface DisplayOptions extends ValueOf<typeof fieldProperties.displayOptions> {
  /** Only for plain widgets. */
  readonly title?: DisplayModes;
}

/** Options whose type is different for plain widgets. */
type PlainWidgetVariants = 'displayOptions' | 'help';

/** Options of all form controls, including those that only plain widgets have. */
export interface EditableValueOptions extends Omit<OptionsIn<typeof fieldProperties>, PlainWidgetVariants> {
  /** The control only writes valid values. The application can also write invalid ones. */
  value?: unknown;
  /** The displayed text. Read-only, like the next two options. */
  rawValue?: unknown;
  messagesShown?: readonly MessageRecord[];
  messagesHidden?: readonly MessageRecord[];
  /** A converter, its type name or description, or a promise of one of these. */
  converter?: unknown;
  displayOptions?: DisplayOptions | null;
  help?: HelpOption | null;
  /** Title in the note window of a plain widget. */
  title?: string | null;
  /** Regular expression that the whole text must match. Only for plain widgets. */
  pattern?: string | null;
  animateStart?: WidgetCallback | null;
  animateEnd?: WidgetCallback | null;
}

/** Options of the control behind a custom element. */
export type ControlOptionsOf<Declared> = Omit<OptionsOf<Declared>, PlainWidgetVariants> & EditableValueOptions;
