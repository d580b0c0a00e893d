import { boolean, number, object, oneOf, type RecordOf, record, string } from '../../elements/property.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import {
  type EditableValueOptions,
  fieldMethods,
  fieldProperties,
  fieldTranslations,
} from '../editableValue/editableValueOptions.ts';

export const textTranslations = {
  ...fieldTranslations,
  accessibleMaxLengthExceeded: string,
  accessibleMaxLengthRemaining: string,
};

/** Properties of all text fields. */
export const textProperties = {
  ...fieldProperties,
  autocomplete: string.or('on').onInnerElement(),
  autofocus: boolean.or(false).onInnerElement(),
  name: string.or('').onInnerElement(),
  /** The displayed text. */
  rawValue: string.readOnly().writeback(),
  translations: record(textTranslations).or({}),
};

export const converter = object<ConverterLike | Promise<ConverterLike>>();

export const lengthMembers = {
  max: number,
  /** "codePoint" counts an emoji as one character, "codeUnit" as the two code units that it is stored in. */
  countBy: oneOf('codePoint', 'codeUnit').or('codePoint'),
};

export const textDetails = {
  methods: fieldMethods,
  events: ['kxAnimateStart', 'kxAnimateEnd'],
  slots: ['start', 'end'],
} as const;

/** Attributes that a custom element passes on to the input inside it. */
export const attributesOfInnerInput = ['accesskey', 'aria-label', 'tabindex'];

export type LengthOption = RecordOf<typeof lengthMembers> & {
  /** Whether a text area shows how many characters are left. */
  readonly counter?: 'none' | 'remaining' | null;
};

export interface InputOptions extends EditableValueOptions {
  length?: LengthOption | null;
}
