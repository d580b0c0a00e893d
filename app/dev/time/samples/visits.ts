import { make } from '../../make.ts';

const [WIDTH, HEIGHT] = [150, 44];

interface VisitContext {
  readonly data?: { readonly id?: unknown; readonly title?: unknown };
}

/**
 * Returns a renderer for visits with a check box. Visits are redrawn whenever their state changes, so the renderer
 * stores which ones are checked.
 */
export function createVisitRenderer(): (context: VisitContext) => object {
  const done = new Set<unknown>();
  return ({ data: { id, title = '' } = {} }) => {
    const box = make('input', { type: 'checkbox', checked: done.has(id) });
    box.addEventListener('change', () => (box.checked ? done.add(id) : done.delete(id)));
    const holder = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
    holder.setAttribute('width', `${WIDTH}`);
    holder.setAttribute('height', `${HEIGHT}`);
    holder.append(make('label', { className: 'timeline-visit' }, box, String(title)));
    return { insert: holder };
  };
}
