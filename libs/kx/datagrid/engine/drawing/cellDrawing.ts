/*
 * Fills the element of a grid cell. `prepare` reads the cell options once and returns the function
 * that `GridBlocks` calls for the cells of a block. In each cell, the application's renderer comes
 * first, then its template, then plain text from the data. `contextOf` builds the object that
 * class and style functions and the renderer receive. If one of them throws, the cell falls back
 * to plain text.
 */
import { getUniqueId } from '../../../elements/uniqueId.ts';
import { gridClass } from '../../classes.ts';
import type { CellContext } from '../../contexts.ts';
import { DataGridProviderDataGridDataSource } from '../../sources/gridProviderSource.ts';
import type { GridHost } from '../host.ts';
import type { GridCell } from '../types.ts';
import { applyRule, insertDrawn, insertNodes, insertText, startDrawing, valueIn } from './drawing.ts';
import { isBanded } from './lines.ts';

/** Fills cells with content from the application or the data. */
export class CellDrawing {
  constructor(private readonly host: GridHost) {}

  contextOf(cell: GridCell): CellContext {
    const { root, read, parts, source } = this.host;
    const { row, column, rowExtent, columnExtent, keys, data, metadata, element } = cell;
    const edited = parts.editing.cell;
    // Renderers for a `DataGridProvider` expect the provider's own items, not only the value in `data`.
    const getsWholeItem = source instanceof DataGridProviderDataGridDataSource;
    return {
      ...metadata,
      componentElement: root,
      datasource: read('data'),
      parentElement: element,
      indexes: { row, column },
      keys,
      cell: data,
      data: getsWholeItem ? data : valueIn(data),
      mode: edited?.row === row && edited.column === column ? 'edit' : 'navigation',
      extents: { row: rowExtent, column: columnExtent },
    };
  }

  /** Returns a function that fills cells. Reads the options only once, since a block has many cells. */
  prepare(): (cell: GridCell) => void {
    const { read, drawTemplate } = this.host;
    const { className, style, renderer, template } = read('cell') ?? {};
    const bands = read('bandingInterval');
    const attempt = startDrawing();
    const fill = (cell: GridCell) => {
      const { element } = cell;
      const context = () => this.contextOf(cell);
      const ownClass = applyRule(className, context);
      // A redrawn cell keeps the id that it already has. The id is set before the renderer runs,
      // which can therefore read it from `parentElement`.
      element.id ||= getUniqueId();
      element.className = `${gridClass.cell}${isBanded(cell, bands) ? ` ${gridClass.banded}` : ''}${ownClass ? ` ${ownClass}` : ''}`;
      const ownStyle = applyRule(style, context);
      if (ownStyle) element.style.cssText = ownStyle;
      // Set before drawing, because the renderer and template branches return early. Only plain
      // text without a class or style of its own gets back to `undefined` at the end.
      cell.textWidth = Number.POSITIVE_INFINITY;
      if (renderer) {
        insertDrawn(element, renderer(context()));
        return;
      }
      const nodes = drawTemplate([template, 'cellTemplate'], context);
      if (nodes) {
        insertNodes(element, nodes);
        return;
      }
      insertText(element, cell.data);
      if (!ownClass && !ownStyle) cell.textWidth = undefined;
    };
    return (cell) =>
      attempt(
        () => fill(cell),
        () => {
          // The failed attempt may have left classes and half of its content. Both are replaced,
          // since `insertText` sets `textContent`.
          cell.element.className = gridClass.cell;
          insertText(cell.element, cell.data);
        },
      );
  }
}
