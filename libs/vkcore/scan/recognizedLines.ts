import { isObject } from '../runtime/isObject.ts';

/** Minimum confidence, in percent. Logos, edges and the surface that the card lies on score lower. */
const minConfidence = 55;

/**
 * The engine is never sure of an email address, because it isn't a word. But noise doesn't look like an email address,
 * and the address is needed to find the name and the company.
 */
const mailAddress = /[\w-]\s*@\s*[\w-]+\s*\.\s*[\w-]{2}/;

const getList = (value: unknown, name: string): readonly unknown[] => {
  const list = isObject(value) ? value[name] : undefined;
  return Array.isArray(list) ? list : [];
};

/** Returns the lines that the engine is sure of, in the order in which it found them. */
export function readLines(answer: unknown): readonly string[] {
  return getList(answer, 'blocks')
    .flatMap((block) => getList(block, 'paragraphs'))
    .flatMap((paragraph) => getList(paragraph, 'lines'))
    .flatMap((line) => {
      if (!isObject(line) || typeof line.text !== 'string') return [];
      if (Number(line.confidence) < minConfidence && !mailAddress.test(line.text)) return [];
      return /[\p{L}\p{N}]{2}/u.test(line.text) ? line.text.trim() : [];
    });
}
