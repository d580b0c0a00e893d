/*
 * Provides a team as diagram data, and a renderer that draws its nodes as SVG. A node that comes
 * with content becomes a frame around that content, and one without becomes a card of fixed size.
 * SVG coordinates don't follow the direction of the page, so `getX` mirrors them for right-to-left
 * languages.
 */
import type { DiagramNodeOptions } from 'kxs/kxdiagram';
import { button } from '../../button.ts';

const SVG = 'http://www.w3.org/2000/svg';
const [WIDTH, HEIGHT] = [230, 64];

function draw<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  attributes: Readonly<Record<string, string | number>>,
  ...children: readonly (Node | string)[]
): SVGElementTagNameMap[Tag] {
  // SVG elements need their namespace. Elements from `createElement` would be unknown HTML
  // elements and wouldn't be drawn.
  const element = document.createElementNS(SVG, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  element.append(...children);
  return element;
}

export const team: readonly DiagramNodeOptions[] = [
  {
    id: 'team',
    shortDesc: 'Field sales',
    nodes: ['Ada Okafor', 'Bruno Weber', 'Chioma Lindqvist'].map((name) => ({ id: name, shortDesc: name })),
  },
];

const isContent = (value: unknown): value is { element: SVGElement; w: number; h: number } =>
  typeof value === 'object' && value !== null && 'element' in value;

/** Returns the x coordinate of an element. In right-to-left languages, `x` is the distance from the right. */
const getX = (x: number, width = 0, all = WIDTH) => (document.documentElement.dir === 'rtl' ? all - x - width : x);

/** Draws a card with a button, or a frame around the cards of a team. */
export function renderCard({ id, content, rootElement }: Readonly<Record<string, unknown>>): object {
  // The card looks the same in all states, so it's only drawn once.
  if (rootElement) return { preventDefault: true };
  if (isContent(content)) {
    // The content is moved by 16 and 36, which leaves 16 at the sides and the bottom, and 36 for
    // the title. Content of 230 by 64 therefore gets a frame of 262 by 116.
    const width = content.w + 32;
    const frame = draw('rect', { width, height: content.h + 52, rx: 14, fill: 'var(--sky)' });
    const inside = draw('g', { transform: 'translate(16 36)' }, content.element);
    const title = draw(
      'text',
      { x: getX(36, 0, width), y: 23, fill: 'var(--ink)', class: 'diagram-card-title' },
      'Field sales',
    );
    return { insert: draw('g', {}, frame, title, inside) };
  }
  const background = draw('rect', {
    width: WIDTH,
    height: HEIGHT,
    rx: 12,
    fill: 'var(--surface)',
    stroke: 'var(--edge-soft)',
  });
  const write = (text: string, x: number) =>
    draw('text', { x: getX(x), y: 36, fill: 'var(--ink)', class: 'diagram-card-title' }, text);
  // Without content, the team is drawn as a card like its members, but has no button.
  if (id === 'team') return { insert: draw('g', {}, background, write('Field sales', 36)) };
  // The ID of a member is the full name, and the card shows its first word: 'Ada Okafor' becomes
  // 'Ada'.
  const [name = ''] = String(id).split(' ');
  const call = button('Call', () => {
    call.textContent = 'Calling';
  });
  // HTML such as the button can't be a direct part of an SVG drawing, hence the `foreignObject`
  // around it.
  return {
    insert: draw(
      'g',
      {},
      background,
      draw('circle', { cx: getX(30), cy: 32, r: 18, fill: 'var(--accent-soft)' }),
      write(name, 58),
      draw('foreignObject', { x: getX(140, 84), y: 10, width: 84, height: 44 }, call),
    ),
  };
}
