import { getUniqueId } from '../../elements/uniqueId.ts';
import { getCSSLengthAsFloat, getCSSLengthAsInt } from '../../kernel/dom/cssLength.ts';
import { isPageEvent } from './measure.ts';
import type { AlignmentPoint, EnginePosition, KestrixPosition, PagePoint, PositionRequest } from './types.ts';

type Horizontal = NonNullable<AlignmentPoint['horizontal']>;
type Vertical = NonNullable<AlignmentPoint['vertical']>;

const isHorizontal = (word: string): word is Horizontal => /^(start|end|left|center|right)$/.test(word);
const isVertical = (word: string): word is Vertical => /^(top|center|bottom)$/.test(word);

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

/** Attributes contain objects as JSON. Other text is returned unchanged. */
function parse(value: unknown): unknown {
  if (typeof value !== 'string' || !value.startsWith('{')) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

/** Splits a text such as "end+5" into its word and its offset. */
function readWord(part: unknown): { readonly word: string; readonly offset: number | undefined } {
  const [, word = '', offset] = /^([a-z]+)([+-]\d+)?/.exec(typeof part === 'string' ? part : '') ?? [];
  return { word, offset: offset === undefined ? undefined : Number(offset) };
}

function readOffset(value: unknown): PagePoint {
  const offset = parse(value);
  if (!isRecord(offset) || offset.x === undefined || offset.y === undefined) return { x: 0, y: 0 };
  return { x: readLength(offset.x, getCSSLengthAsInt), y: readLength(offset.y, getCSSLengthAsInt) };
}

function readLength(value: unknown, read: (length: string | number) => number): number {
  return typeof value === 'string' || typeof value === 'number' ? read(value) : 0;
}

function coerceAlignment(
  value: unknown,
  defaults: AlignmentPoint | undefined,
  offset: PagePoint,
): { readonly point: AlignmentPoint; readonly offset: PagePoint } {
  const alignment = parse(value);
  const [horizontalPart, verticalPart] =
    typeof alignment === 'string'
      ? alignment.trim().split(/\s+/)
      : isRecord(alignment)
        ? [alignment.horizontal, alignment.vertical]
        : [];
  const [horizontal, vertical] = [readWord(horizontalPart), readWord(verticalPart)];
  return {
    point: {
      ...defaults,
      ...(isHorizontal(horizontal.word) && { horizontal: horizontal.word }),
      ...(isVertical(vertical.word) && { vertical: vertical.word }),
    },
    offset: {
      x: (isHorizontal(horizontal.word) ? horizontal.offset : undefined) ?? offset.x,
      y: (isVertical(vertical.word) ? vertical.offset : undefined) ?? offset.y,
    },
  };
}

function selectorOf(element: Element): string {
  element.id ||= getUniqueId();
  const selector = `#${CSS.escape(element.id)}`;
  const found = document.querySelector(selector);
  if (!found || found === element) return selector;
  // All items of a list may have the same ID from their template.
  const mark = 'data-kx-target';
  if (!element.hasAttribute(mark)) element.setAttribute(mark, getUniqueId());
  return `[${mark}="${element.getAttribute(mark)}"]`;
}

function coerceTarget(value: unknown, fallback: KestrixPosition['of']): KestrixPosition['of'] {
  const target = parse(value);
  if (typeof target === 'string') return target;
  if (target === window) return 'window';
  if (target instanceof Element) return selectorOf(target);
  if (isPageEvent(target)) return { x: target.pageX, y: target.pageY };
  if (!isRecord(target) || (target.x === undefined && target.y === undefined)) return fallback;
  return { x: readLength(target.x, getCSSLengthAsFloat), y: readLength(target.y, getCSSLengthAsFloat) };
}

/** Completes a position from the application with the defaults of a component. */
export function coerceToKestrix(
  position: PositionRequest | string | null | undefined,
  defaults: Partial<KestrixPosition> = {},
): KestrixPosition {
  const parsed = parse(position);
  const request = isRecord(parsed) ? parsed : {};
  const my = coerceAlignment(request.my, defaults.my, readOffset(request.offset));
  const at = coerceAlignment(request.at, defaults.at, { x: 0, y: 0 });
  const of = coerceTarget(request.of, defaults.of);
  const collision = typeof request.collision === 'string' ? request.collision : defaults.collision;
  const using = typeof position === 'object' ? position?.using : undefined;
  return {
    my: my.point,
    at: at.point,
    offset: { x: my.offset.x + at.offset.x, y: my.offset.y + at.offset.y },
    ...(collision && { collision }),
    ...(of && { of }),
    ...(typeof using === 'function' && { using }),
  };
}

/** Returns a text such as "+10" or "-6", which is empty if there is no offset. */
function writeOffset(offset = 0): string {
  const whole = Math.floor(offset);
  if (!offset) return '';
  return offset > 0 ? `+${whole}` : `${whole}`;
}

const writeAlignment = ({ horizontal = 'center', vertical = 'center' }: AlignmentPoint, x?: number, y?: number) =>
  `${horizontal}${writeOffset(x)} ${vertical}${writeOffset(y)}`;

/** Creates an event at a point of the page, regardless of the scroll position. */
function eventAt({ x, y }: PagePoint): MouseEvent {
  const event = new MouseEvent('click', { clientX: x, clientY: y, screenX: x, screenY: y });
  return Object.defineProperties(event, { pageX: { value: x }, pageY: { value: y } });
}

/**
 * Converts a position for the position engine. "start" and "end" must be replaced first, because the engine doesn't
 * know them.
 */
export function coerceToEngineForm(position: Partial<KestrixPosition>): EnginePosition {
  const { my, at, offset, of, collision, using } = position;
  const target = of === 'window' ? window : of;
  return {
    ...(my && { my: writeAlignment(my, offset?.x, offset?.y) }),
    ...(at && { at: writeAlignment(at) }),
    ...(target && { of: typeof target === 'object' && 'x' in target ? eventAt(target) : target }),
    ...(collision && { collision }),
    ...(using && { using }),
  };
}
