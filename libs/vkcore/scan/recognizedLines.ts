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

interface Line {
  readonly text: string;
  readonly confidence: number;
  /** Upper and lower edge. */
  readonly edges: readonly [number, number];
}

const findLines = (answer: unknown): readonly Line[] =>
  getList(answer, 'blocks')
    .flatMap((block) => getList(block, 'paragraphs'))
    .flatMap((paragraph) => getList(paragraph, 'lines'))
    .flatMap((line) => {
      if (!isObject(line) || typeof line.text !== 'string') return [];
      const { y0, y1 } = isObject(line.bbox) ? line.bbox : {};
      return { text: line.text.trim(), confidence: Number(line.confidence), edges: [Number(y0), Number(y1)] as const };
    });

const isSameLine = ({ edges: [top, bottom] }: Line, { edges }: Line) => {
  const middle = (edges[0] + edges[1]) / 2;
  return top < middle && middle < bottom;
};

/** Returns the text of the language in which the engine is surest. Other languages add accents to email addresses. */
const chooseLanguage = (line: Line, otherLines: readonly Line[]): Line =>
  mailAddress.test(line.text)
    ? line
    : otherLines
        .filter((other) => isSameLine(line, other))
        .reduce((best, other) => (other.confidence > best.confidence ? other : best), line);

/**
 * Returns the lines that the engine is sure of, in the order in which it found them. `english` is its answer for English
 * text, and `others` are those for the same picture in other languages.
 */
export function readLines(english: unknown, ...others: readonly unknown[]): readonly string[] {
  const otherLines = others.flatMap(findLines);
  return findLines(english)
    .map((line) => chooseLanguage(line, otherLines))
    .filter(({ text, confidence }) => confidence >= minConfidence || mailAddress.test(text))
    .map(({ text }) => text)
    .filter((text) => /[\p{L}\p{N}]{2}/u.test(text));
}
