import type { ConverterLike } from 'kxs/kxconverter';
import { anything, element, number, object, oneOf, record, string } from 'kxs/kxelement';
import { textFieldDetails, textFieldProperties } from '../formField/properties.ts';

/** "codePoint" counts an emoji as one character, "codeUnit" as the two code units that it's stored as. */
const countBy = oneOf('codePoint', 'codeUnit').or('codePoint');
const max = number.as<number | null>().or(null);

const value = anything<unknown>().or(null).writeback();
const converter = object<ConverterLike>().or(null);

export const inputText = element(
  'kx-c-input-text',
  {
    ...textFieldProperties,
    value,
    converter,
    clearIcon: oneOf('always', 'never', 'conditional').or('never'),
    length: record({ countBy, max }),
    virtualKeyboard: oneOf('number', 'auto', 'email', 'search', 'tel', 'text', 'url').or('auto'),
  },
  { ...textFieldDetails, slots: ['start', 'end'] },
);

export const inputPassword = element(
  'kx-c-input-password',
  {
    ...textFieldProperties,
    /** Icon with which the user can show the typed password. */
    maskIcon: oneOf('visible', 'hidden').or('visible'),
    value: string.as<string | null>().or(null).writeback(),
  },
  textFieldDetails,
);

export const textArea = element(
  'kx-c-text-area',
  {
    ...textFieldProperties,
    value,
    converter,
    length: record({ countBy, max, counter: oneOf('none', 'remaining') }),
    /** Maximum number of rows to which the field grows with its text, or -1 for no limit. If unset, it doesn't grow. */
    maxRows: number,
    resizeBehavior: oneOf('horizontal', 'vertical', 'both'),
    /** Number of rows. If the field grows, this is the minimum. */
    rows: number,
  },
  textFieldDetails,
);
