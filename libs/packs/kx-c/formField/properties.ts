import { boolean, list, object, oneOf, record, string, type ValueOf } from 'kxs/kxelement';
import type { MessageRecord } from 'kxs/kxmessaging';
import type { ValidatorLike } from 'kxs/kxvalidator';
import type { AsyncValidator } from 'kxs/kxvalidator-async';

const display = oneOf('display', 'none').or('display');

/** What all fields of the pack have in common. Each adds its `value`. */
export const formFieldProperties = {
  /** Set wherever a form layout stands around the field, and true where nobody may write in that. */
  containerReadonly: boolean.consumes('containerReadonly'),
  disabled: boolean.or(false),
  displayOptions: record({ messages: display }),
  help: record({ instruction: string.or('') }),
  /** `source` is the address of a page with help, `sourceText` what the link to it says. */
  helpHints: record({ definition: string.or(''), source: string.or(''), sourceText: string }),
  labelEdge: oneOf('none', 'inside', 'start', 'top').consumes('containerLabelEdge'),
  labelHint: string.or(''),
  labelStartWidth: string.consumes('labelWidth'),
  labelWrapping: oneOf('truncate', 'wrap').consumes('labelWrapping'),
  /** Messages of the page, which go with the next change of the value. */
  messagesCustom: list(object<MessageRecord>()).or([]).writeback(),
  placeholder: string,
  readonly: boolean.or(false).consumes('containerReadonly'),
  required: boolean.or(false),
  requiredMessageDetail: string,
  textAlign: oneOf('start', 'end', 'right'),
  userAssistanceDensity: oneOf('reflow', 'efficient').or('reflow').consumes('containerUserAssistanceDensity'),
  /** "invalidHidden" means that something required is missing and nobody was told so yet. */
  valid: oneOf('valid', 'pending', 'invalidHidden', 'invalidShown').readOnly().writeback(),
};

/** What the fields have in common in which a text is written. */
export const textFieldProperties = {
  ...formFieldProperties,
  autocomplete: string.or('on'),
  displayOptions: record({ converterHint: display, messages: display, validatorHint: display }),
  /** The text as it stands in the field. */
  rawValue: string.readOnly().writeback(),
  validators: list(object<FieldValidator>()).or([]),
};

/** May answer at once or later; hints come from `getHint` or, later, from `hint`. */
export type FieldValidator = ValidatorLike & Partial<Pick<AsyncValidator, 'hint'>>;

export type ValidState = ValueOf<typeof formFieldProperties.valid>;

/** What `element` gets with these properties. */
export const formFieldDetails = {
  methods: ['reset', 'showMessages', 'validate', 'blur', 'focus'],
  extension: { _OBSERVED_GLOBAL_PROPS: ['id'] },
} as const;

export const textFieldDetails = {
  methods: formFieldDetails.methods,
  extension: { _OBSERVED_GLOBAL_PROPS: ['autofocus', 'id'] },
} as const;
