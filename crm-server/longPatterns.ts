import { amount, moment, record } from './changeWords.ts';
import { amountWords } from './spokenAmounts.ts';
import { dayWords, durationWords, lengthWords, shiftWords, timeWords } from './spokenTimes.ts';

const longParts = [record, moment, amount, amountWords, lengthWords, shiftWords, durationWords, dayWords, timeWords];
const placeholder = '\0';

const lookaround = /^\(\?<?[=!]/;

/** Returns the position after the group, character class or sign at `start`. */
function findPartEnd(pattern: string, start: number): number {
  let depth = 0;
  for (let index = start; index < pattern.length; index++) {
    const sign = pattern[index];
    if (sign === '\\') index++;
    else if (sign === '[') index = pattern.slice(index).search(/(?<!\\)\]/) + index;
    else if (sign === '(') depth++;
    else if (sign === ')') depth--;
    if (depth === 0) return index + 1;
  }
  return pattern.length;
}

function splitParts(pattern: string): readonly string[] {
  const parts: string[] = [];
  for (let start = 0; start < pattern.length; ) {
    const end = findPartEnd(pattern, start);
    parts.push(pattern.slice(start, end));
    start = end;
  }
  return parts;
}

/**
 * Returns the beginning of a pattern, up to the first long part. Every text that matches the pattern also matches its
 * beginning.
 */
function findBeginning(pattern: string): string {
  const parts = splitParts(pattern);
  if (parts.includes('|')) return '';
  let beginning = '';
  for (const [index, part] of parts.entries()) {
    if (!part.includes(placeholder)) beginning += part;
    else if (!lookaround.test(part)) {
      const isRepeated = /^[?*+{]$/.test(parts[index + 1] ?? '');
      const content = part.slice(1, -1).replace(/^\?(?::|<\w+>)/, '');
      return isRepeated || !part.startsWith('(') ? beginning : `${beginning}(?:${findBeginning(content)})`;
    }
  }
  return beginning;
}

const isOptional = (nextPart = '') => /^[?*{]/.test(nextPart);

/**
 * Returns lists of texts. Every match of the pattern contains a text of each list. Ignores groups with an alternative
 * that needs no text.
 */
function findNeededTexts(pattern: string): readonly (readonly string[])[] {
  const parts = splitParts(pattern);
  if (parts.includes('|')) {
    const alternatives: string[] = [''];
    for (const part of parts) {
      if (part === '|') alternatives.push('');
      else alternatives.push(`${alternatives.pop()}${part}`);
    }
    const texts = alternatives.map((alternative) => {
      const lists = findNeededTexts(alternative);
      const lengthOf = (list: readonly string[]) => Math.min(...list.map(({ length }) => length));
      return lists.toSorted((one, other) => lengthOf(other) - lengthOf(one))[0] ?? [];
    });
    return texts.every(({ length }) => length > 0) ? [texts.flat()] : [];
  }
  const lists: (readonly string[])[] = [];
  let text = '';
  const endText = () => {
    if (text.trim().length > 1) lists.push([text.toLowerCase()]);
    text = '';
  };
  for (const [index, part] of parts.entries()) {
    const isLeftOut = isOptional(parts[index + 1]);
    if (/^[\p{L} ]$/u.test(part) && !isLeftOut) {
      text += part;
      continue;
    }
    endText();
    // "(?!" and "(?<!" need the opposite.
    if (part.startsWith('(') && !isLeftOut && !/^\(\?<?!/.test(part))
      lists.push(...findNeededTexts(part.slice(1, -1).replace(/^\?(?::|<?=|<\w+>)/, '')));
  }
  endText();
  return lists;
}

/**
 * Returns a function that finds out if a text matches a pattern, and returns the pattern then. The patterns with all
 * days and amounts take long to compile, so a text first has to contain their words, and to match their beginning.
 */
export function createPattern(pattern: string, flags: string): (text: string) => RegExp | undefined {
  const shortPattern = longParts.reduce((rest, part) => rest.replaceAll(part, placeholder), pattern);
  const neededTexts = findNeededTexts(shortPattern);
  let beginning: RegExp | undefined;
  let whole: RegExp | undefined;
  return (text) => {
    const spoken = text.toLowerCase();
    if (!neededTexts.every((texts) => texts.some((each) => spoken.includes(each)))) return undefined;
    beginning ??= new RegExp(findBeginning(shortPattern), flags);
    if (!beginning.test(text)) return undefined;
    whole ??= new RegExp(pattern, flags);
    return whole.test(text) ? whole : undefined;
  };
}
