import type { ConverterLike } from 'kxs/kxconverter';
import { anything, element, number, object, oneOf, record, string } from 'kxs/kxelement';
import { textFieldDetails, textFieldProperties } from '../formField/properties.ts';

/** "codePoint" takes an emoji for one character, "codeUnit" for the two that its storing takes. */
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
    /** An icon by which users can look at what they wrote. */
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
    /** Up to how many rows it grows with its text; -1 for any number. Without it, it does not grow. */
    maxRows: number,
    resizeBehavior: oneOf('horizontal', 'vertical', 'both'),
    /** Those of a text area that grows are its fewest. */
    rows: number,
  },
  textFieldDetails,
);
