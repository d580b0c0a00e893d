/*
 * Creates the header elements for a run of new rows or columns and appends them to the layer of
 * their axis together. For each index, it goes through the levels from the outermost inwards, and
 * either extends the neighboring group or makes a new header and registers it in `host.headers`.
 * The code that places headers reads the same registry afterwards. Groups are only continued if
 * the run directly adjoins the headers that are already drawn.
 */
import { getUniqueId } from '../../../elements/uniqueId.ts';
import { disableAllFocusableElements } from '../../../kernel/dom/keyboardFocus.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import type { GridAxis, HeaderSet } from '../../../providers/gridContract.ts';
import { gridClass, headerClassOf } from '../../classes.ts';
import type { HeaderAxis, HeaderContext } from '../../contexts.ts';
import type { GridHost } from '../host.ts';
import type { GridHeader } from '../types.ts';
import { applyRule, insertDrawn, insertNodes, insertText, startDrawing, valueIn } from './drawing.ts';
import type { Look } from './sizeStore.ts';

interface NewHeaders {
  /**
   * The lowest of the new indexes, even if the headers are drawn in reverse.
   */
  readonly start: number;
  readonly count: number;
  /** True if the new headers come before the existing ones. */
  readonly isBefore: boolean;
}

/** Creates headers, and fills them with content from the application or the data. */
export class HeaderDrawing {
  #attempt = startDrawing();

  constructor(private readonly host: GridHost) {}

  contextOf(header: GridHeader): HeaderContext {
    const { root, read } = this.host;
    const { axis, index, level, extent, depth, key, data, metadata, element } = header;
    const place = { axis, index, level, extent, depth, key, data: valueIn(data) };
    // The metadata comes first, so that it can't override the fields set here.
    return { ...metadata, componentElement: root, datasource: read('data'), parentElement: element, ...place };
  }

  draw(axis: HeaderAxis, set: HeaderSet, { start, count, isBefore }: NewHeaders): void {
    const fragment = document.createDocumentFragment();
    this.#attempt = startDrawing();
    // Only innermost headers can sort. To recognize them, all levels have to exist before the first header is drawn.
    this.host.headers.level(axis, set.getLevelCount() - 1);
    // Headers before the existing ones are drawn backwards, so that each index adjoins the one
    // drawn last. If the first existing index is 8, a run of three from 5 is drawn as 7, 6, 5.
    const indexes = Array.from({ length: Math.min(count, set.getCount()) }, (_each, at) => start + at);
    for (const index of isBefore ? indexes.reverse() : indexes) this.#drawIndex(axis, set, index, isBefore, fragment);
    this.host.frame.headers[axis].layer.append(fragment);
  }

  /** Returns the look that the header of a row or column would have, for a grid without headers. */
  lookWithoutHeader(axis: GridAxis, index: number, key: unknown): Look {
    const options = this.host.read('header')?.[axis];
    // Stands in for a header that was never drawn: it covers no rows or columns, and has no data
    // or parent element.
    const context = () => ({ axis, index, key, level: 0, extent: 0, depth: 1, data: undefined });
    return {
      className: classesOf(axis, applyRule(options?.className, context)),
      style: applyRule(options?.style, context) ?? '',
    };
  }

  /**
   * Draws the headers of all levels for one row or column. If a header of the neighboring row or column also spans the
   * new one, extends that header instead.
   */
  #drawIndex(axis: HeaderAxis, set: HeaderSet, index: number, isBefore: boolean, fragment: DocumentFragment): void {
    const { headers } = this.host;
    const count = set.getLevelCount();
    let isContinued = true;
    for (let level = 0; level < count; ) {
      // At least 1, since the loop advances by this depth and would never end with 0.
      const depth = Math.max(1, set.getDepth(index, level));
      // Without metadata, the index serves as the key. Neighbors then have different keys and
      // aren't joined.
      const metadata = set.getMetadata(index, level) ?? { key: index };
      const headersOfLevel = headers.level(axis, level);
      const neighbour = isBefore ? headersOfLevel[0] : headersOfLevel.at(-1);
      const isAdjacent =
        neighbour && (isBefore ? neighbour.index === index + 1 : neighbour.index + neighbour.extent === index);
      // A header is a group if there are levels further inside or if it covers several indexes.
      // With three levels, a header at level 1 with depth 2 reaches the innermost one, so only its
      // extent counts.
      const isSpanning = level + depth < count || set.getExtent(index, level) > 1;
      // Once a level starts a new header, all levels further inside do too. Otherwise, equal
      // subgroups of two different groups would merge.
      isContinued &&= isSpanning && isAdjacent === true && equals(neighbour?.key, metadata.key);
      if (isContinued && neighbour) {
        neighbour.extent++;
        // The start moves along with the extent: a group at 8 with extent 2 becomes one at 7 with
        // extent 3.
        if (isBefore) neighbour.index--;
      } else {
        const header = this.#make(
          { axis, index, level, depth, key: metadata.key, metadata },
          set.getData(index, level),
          isSpanning,
        );
        headers.add(header);
        fragment.append(header.element);
      }
      level += depth;
    }
  }

  #make(
    properties: Omit<GridHeader, 'element' | 'extent' | 'data' | 'look'>,
    data: unknown,
    isSpanning: boolean,
  ): GridHeader {
    const { read, drawTemplate, parts } = this.host;
    const element = document.createElement('div');
    const { axis } = properties;
    const options = read('header')?.[axis];
    // The rules for class and style need a context before their results exist, so they get a
    // header with an empty look. The extent begins at 1 and grows as further indexes are drawn.
    const headerWithoutLook = { ...properties, element, extent: 1, data, look: { className: '', style: '' } };
    const look = {
      className: classesOf(
        axis,
        applyRule(options?.className, () => this.contextOf(headerWithoutLook)),
      ),
      style: applyRule(options?.style, () => this.contextOf(headerWithoutLook)) ?? '',
    };
    const header = { ...headerWithoutLook, look };
    const context = () => this.contextOf(header);
    element.id = getUniqueId();
    element.className = look.className;
    if (look.style) element.style.cssText = look.style;
    const name = document.createElement('span');
    name.className = isSpanning ? `${gridClass.headerName} ${gridClass.groupName}` : gridClass.headerName;
    const fill = () => {
      if (options?.renderer) {
        insertDrawn(name, options.renderer(context()));
        return;
      }
      const nodes = drawTemplate([options?.template, `${axis}HeaderTemplate`], context);
      if (nodes) insertNodes(name, nodes);
      else insertText(name, data);
    };
    this.#attempt(fill, () => insertText(name, data));
    // The application's renderer may have filled the header element itself.
    if (name.hasChildNodes()) element.append(name);
    else disableAllFocusableElements(element);
    // The header isn't in `host.headers` yet at this point, but its levels are.
    parts.sorting.addIcons(header);
    return header;
  }
}

function classesOf(axis: HeaderAxis, own: string | undefined): string {
  const isEnd = axis === 'rowEnd' || axis === 'columnEnd';
  const common = `${isEnd ? gridClass.endHeaderCell : gridClass.headerCell} ${headerClassOf[axis]}`;
  return own ? `${common} ${own}` : common;
}
