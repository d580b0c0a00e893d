import { boolean, list, object, oneOf, record, string, type ValueOf } from 'kxs/kxelement';
import type { MessageRecord } from 'kxs/kxmessaging';
import type { ValidatorLike } from 'kxs/kxvalidator';
import type { AsyncValidator } from 'kxs/kxvalidator-async';

const display = oneOf('display', 'none').or('display');

/** Properties that all fields of the pack share. Each field adds its own `value`. */
export const formFieldProperties = {
  /** Only set inside a form layout. True if the layout is read-only. */
  containerReadonly: boolean.consumes('containerReadonly'),
  disabled: boolean.or(false),
  displayOptions: record({ messages: display }),
  help: record({ instruction: string.or('') }),
  /** `source` is the address of a help page, `sourceText` the text of the link to it. */
  helpHints: record({ definition: string.or(''), source: string.or(''), sourceText: string }),
  labelEdge: oneOf('none', 'inside', 'start', 'top').consumes('containerLabelEdge'),
  labelHint: string.or(''),
  labelStartWidth: string.consumes('labelWidth'),
  labelWrapping: oneOf('truncate', 'wrap').consumes('labelWrapping'),
  /** Messages set by the application. They are cleared when the value changes. */
  messagesCustom: list(object<MessageRecord>()).or([]).writeback(),
  placeholder: string,
  readonly: boolean.or(false).consumes('containerReadonly'),
  required: boolean.or(false),
  requiredMessageDetail: string,
  textAlign: oneOf('start', 'end', 'right'),
  userAssistanceDensity: oneOf('reflow', 'efficient').or('reflow').consumes('containerUserAssistanceDensity'),
  /** "invalidHidden" means that a required value is missing, but the error isn't shown yet. */
  valid: oneOf('valid', 'pending', 'invalidHidden', 'invalidShown').readOnly().writeback(),
};

/** Properties that all text fields of the pack share. */
export const textFieldProperties = {
  ...formFieldProperties,
  autocomplete: string.or('on'),
  displayOptions: record({ converterHint: display, messages: display, validatorHint: display }),
  /** Text that the field shows at the moment. */
  rawValue: string.readOnly().writeback(),
  validators: list(object<FieldValidator>()).or([]),
};

/** Validates synchronously or asynchronously. Hints come from `getHint`, or from `hint` if they have to be fetched. */
export type FieldValidator = ValidatorLike & Partial<Pick<AsyncValidator, 'hint'>>;

export type ValidState = ValueOf<typeof formFieldProperties.valid>;

/** Details to pass to `element` together with these properties. */
export const formFieldDetails = {
  methods: ['reset', 'showMessages', 'validate', 'blur', 'focus'],
  extension: { _OBSERVED_GLOBAL_PROPS: ['id'] },
} as const;

export const textFieldDetails = {
  methods: formFieldDetails.methods,
  extension: { _OBSERVED_GLOBAL_PROPS: ['autofocus', 'id'] },
} as const;
