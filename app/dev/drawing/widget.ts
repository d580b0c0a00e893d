/*
 * Shows the bars element with data that can be exchanged, merged by dragging, narrowed, and taken
 * out of the page and put back. The current sales are kept in render, and show passes them to the
 * element, so that a drop works on what is displayed. The selection is written below the bars.
 */
import './bars/element.ts';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import type { Sale } from './bars/bar.ts';
import './widget.css';

const SALES: readonly Sale[] = [
  { id: 'Qualification', region: 'North', amount: 215_000 },
  { id: 'Site survey at all plants', region: 'North', amount: 432_000 },
  { id: 'Proposal', region: 'East', amount: 396_000 },
  { id: 'Negotiation', region: 'South', amount: 242_000 },
];
/**
 * Shares two ids with the first list, in another order and with other amounts, drops two and adds
 * one. Switching therefore changes, moves, removes and adds bars at once.
 */
const OTHER_SALES: readonly Sale[] = [
  { id: 'Proposal', region: 'East', amount: 510_000 },
  { id: 'Qualification', region: 'North', amount: 120_000 },
  { id: 'Won', region: 'South', amount: 301_000 },
];
const SVG = 'http://www.w3.org/2000/svg';

/** Marks the best item, as an application could. */
function drawStar({ data, size }: Readonly<Record<string, unknown>>): object {
  // Object() turns null or undefined into an empty object, so missing data has no id and gets no
  // star instead of failing.
  if (Object(data).id !== 'Proposal') return { preventDefault: true };
  // Needs the SVG namespace; a plain createElement would make an HTML element that draws no
  // circle.
  const star = document.createElementNS(SVG, 'circle');
  star.classList.add('sales-bars-star');
  for (const name of ['cx', 'cy']) star.setAttribute(name, String(Number(size) / 2));
  star.setAttribute('r', '5');
  return { insert: star };
}

/** Adds a sale to the one onto which it was dropped. */
function merge(sales: readonly Sale[], from: unknown, onto: unknown): readonly Sale[] {
  const moved = sales.find(({ id }) => id === from);
  // Without the second check, a bar dropped on itself would be filtered out, and its amount would
  // be lost. Returning the same array leaves the sales as they are.
  if (!moved || from === onto) return sales;
  // Builds a new array and leaves the constants alone. Dropping "Proposal" onto "Negotiation"
  // leaves three sales, the latter with 242,000 + 396,000 = 638,000.
  return sales
    .filter((sale) => sale !== moved)
    .map((sale) => (sale.id === onto ? { ...sale, amount: sale.amount + moved.amount } : sale));
}

export const piece: Piece = {
  title: 'Widget with a drawing',
  render(host) {
    const bars = make('kx-dev-sales-bars', { selectionMode: 'multiple', badge: drawStar, ariaLabel: 'Open deals' });
    const log = make('p', { className: 'workbench-note' });
    let sales = SALES;
    let dragged: unknown;
    // Sets both together, so that merge starts from the sales on display. After a merge, the array
    // is neither of the constants, and the button for the other month goes back to SALES.
    const show = (next: readonly Sale[]) => {
      sales = next;
      bars.items = next;
    };
    bars.dnd = {
      drag: {
        bars: {
          dataTypes: 'text/plain',
          // Remembers the id of the dragged bar, because the drop handler takes just the target
          // from its arguments.
          dragStart: (_event, { bars: id }) => {
            dragged = id;
          },
        },
      },
      drop: {
        bars: { dataTypes: 'text/plain', drop: (_event, onto) => show(merge(sales, dragged, onto)) },
      },
    };
    bars.addEventListener('selectionChanged', () => {
      log.textContent = bars.selection?.join(', ') || 'Nothing is selected';
    });
    show(SALES);
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'Hover, click, use Tab and the arrow keys, or drag a bar onto another one. Drag beside the bars to select several. To zoom, pinch, or turn the wheel while you hold Ctrl.',
      ),
      make(
        'div',
        { className: 'workbench-row' },
        button('Show the other month', () => show(sales === SALES ? OTHER_SALES : SALES)),
        button('Narrower', () => bars.classList.toggle('is-narrow')),
        button('Remove and insert again', () => {
          // Both must be read before the removal, as a removed element has neither a parent nor a
          // next sibling.
          const { nextSibling, parentNode } = bars;
          bars.remove();
          setTimeout(() => parentNode?.insertBefore(bars, nextSibling), 300);
        }),
      ),
      bars,
      log,
    );
    return undefined;
  },
};
