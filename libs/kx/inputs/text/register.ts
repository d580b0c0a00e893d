/*
 * Registers the elements for one-line text, passwords and multi-line text with the custom element
 * bridge. Metadata is plain data: a table of shared properties is merged with the properties of
 * one tag, and `registerInput` adds the events, methods, slots and widget class before it hands
 * the result to `register`. The calls stand at module level, so that importing the module
 * registers the tags, and the shared constants have to be declared above them.
 */
import { register } from '../../widget/bridge/customElementBridge.ts';
import type { WidgetExtension, WidgetPropertyMetadata } from '../../widget/bridge/metadata.ts';
import type { WidgetType } from '../../widget/elementWidgets.ts';
import { InputPassword } from './inputPassword.ts';
import { InputText } from './inputText.ts';
import { TextArea } from './textArea.ts';

type Properties = Readonly<Record<string, WidgetPropertyMetadata>>;

const text = { type: 'string' };
const ways = { type: 'string|Array<string>' };
/**
 * Spread into the metadata of a property. The spread is shallow, so a property with another
 * extension key, such as `list`, has to write the whole extension object itself; otherwise one of
 * the two objects would replace the other.
 */
const onInput = { extension: { _COPY_TO_INNER_ELEM: true } };
/**
 * With `codePoint` an emoji such as 😀 counts as one character, with `codeUnit` as two.
 */
const countBy = { type: 'string', enumValues: ['codePoint', 'codeUnit'], value: 'codePoint' };
const messageTexts = { messageDetail: text, messageSummary: text };

/**
 * Kept apart from `properties` because the password field spreads these entries into a larger
 * table of its own.
 */
const translations: Properties = {
  accessibleMaxLengthExceeded: text,
  accessibleMaxLengthRemaining: text,
  regexp: { type: 'object', properties: messageTexts },
  required: { type: 'object', properties: { hint: text, ...messageTexts } },
};

const properties: Properties = {
  asyncValidators: { type: 'Array<object>', value: [] },
  autocomplete: { type: 'string', value: 'on', ...onInput },
  autofocus: { type: 'boolean', value: false, ...onInput },
  describedBy: text,
  disabled: { type: 'boolean', value: false },
  displayOptions: {
    type: 'object',
    properties: {
      converterHint: ways,
      helpInstruction: { ...ways, value: ['notewindow'] },
      messages: ways,
      validatorHint: ways,
    },
  },
  help: { type: 'object', properties: { instruction: { type: 'string', value: '' } } },
  helpHints: {
    type: 'object',
    properties: { definition: { type: 'string', value: '' }, source: { type: 'string', value: '' } },
  },
  labelEdge: {
    type: 'string',
    enumValues: ['inside', 'none', 'provided'],
    binding: { consume: { name: 'labelEdge' } },
  },
  labelHint: { type: 'string', value: '' },
  labelledBy: text,
  messagesCustom: { type: 'Array<object>', value: [], writeback: true },
  name: { type: 'string', value: '', ...onInput },
  placeholder: text,
  rawValue: { type: 'string', readOnly: true, writeback: true },
  readonly: { type: 'boolean', value: false, binding: { consume: { name: 'readonly' } } },
  required: { type: 'boolean', value: false },
  userAssistanceDensity: {
    type: 'string',
    enumValues: ['compact', 'efficient', 'reflow'],
    value: 'reflow',
    binding: { consume: { name: 'userAssistanceDensity' } },
  },
  valid: {
    type: 'string',
    enumValues: ['invalidHidden', 'invalidShown', 'pending', 'valid'],
    readOnly: true,
    writeback: true,
  },
  validators: { type: 'Array<object>', value: [] },
};

/**
 * Not part of `properties`, because a password has a plain string as its value and takes no
 * converter.
 */
const withConverter: Properties = { converter: { type: 'object' }, value: { type: 'any', writeback: true } };

function registerInput(
  tag: string,
  widget: WidgetType,
  own: Properties,
  extension: Omit<WidgetExtension, '_WIDGET'>,
): void {
  // `own` is spread last, so an entry in it replaces the shared entry of the same name as a whole;
  // nested properties are not merged. `_WIDGET` comes from the `widget` parameter, and the type of
  // `extension` keeps callers from passing it a second time.
  register(tag, {
    metadata: {
      properties: { ...properties, translations: { type: 'object', value: {}, properties: translations }, ...own },
      events: { kxAnimateStart: {}, kxAnimateEnd: {} },
      methods: {
        getNodeBySubId: {},
        getSubIdByNode: {},
        refresh: {},
        reset: {},
        showMessages: {},
        validate: {},
      },
      slots: { start: {}, end: {} },
      extension: { ...extension, _WIDGET: widget, _ALIASED_PROPS: { readonly: 'readOnly' } },
    },
  });
}

const movedAttributes = ['accesskey', 'aria-label', 'tabindex'];

registerInput(
  'kx-input-text',
  InputText,
  {
    ...withConverter,
    clearIcon: { type: 'string', enumValues: ['always', 'conditional', 'never'], value: 'never' },
    length: { type: 'object', properties: { countBy, max: { type: 'number' } } },
    list: { type: 'string', extension: { _COPY_TO_INNER_ELEM: true, _ATTRIBUTE_ONLY: true } },
    virtualKeyboard: {
      type: 'string',
      enumValues: ['auto', 'email', 'number', 'search', 'tel', 'text', 'url'],
      value: 'auto',
    },
  },
  { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: [...movedAttributes, 'autocapitalize'] },
);

// The `translations` given here replace the shared ones, which is why the common texts are spread
// in again beside the two for the button that shows and hides the password.
registerInput(
  'kx-input-password',
  InputPassword,
  {
    value: { type: 'string', writeback: true },
    maskIcon: { type: 'string', enumValues: ['hidden', 'visible'], value: 'hidden' },
    translations: {
      type: 'object',
      value: {},
      properties: { ...translations, accessibleHidePassword: text, accessibleShowPassword: text },
    },
  },
  { _INNER_ELEM: 'input', _GLOBAL_TRANSFER_ATTRS: movedAttributes },
);

// `length` has its own definition here, since `counter` exists for text areas but not for one-line
// fields.
registerInput(
  'kx-text-area',
  TextArea,
  {
    ...withConverter,
    length: {
      type: 'object',
      properties: {
        countBy,
        counter: { type: 'string', enumValues: ['none', 'remaining'], value: 'none' },
        max: { type: 'number' },
      },
    },
    maxRows: { type: 'number', value: 0 },
    resizeBehavior: { type: 'string', enumValues: ['both', 'horizontal', 'none', 'vertical'], value: 'none' },
    rows: { type: 'number', ...onInput },
  },
  { _INNER_ELEM: 'textarea', _GLOBAL_TRANSFER_ATTRS: [...movedAttributes, 'autocapitalize'] },
);
