/*
 * Works out the classes and inline styles of table cells and applies them. The styles are computed
 * per section as a list in column order, so callers look them up by column index and pass the
 * entry to the function that styles a single cell. Applying a style only adds to a cell; whoever
 * restyles one must first take off classes that may no longer hold.
 */
import { applyMergedInlineStyles } from '../../collections/common/dataCollectionUtils.ts';
import { tableClass } from '../classes.ts';
import type { Column } from '../columns.ts';
import type { TableHost } from '../host.ts';

type Section = 'header' | 'body' | 'footer' | 'addRow';

interface CellStyle {
  readonly className: string;
  readonly style: string | null | undefined;
}

const sectionClasses: Readonly<Record<Section, readonly string[]>> = {
  header: [tableClass.headerCell],
  body: [tableClass.cell, tableClass.cellFormControl],
  footer: [tableClass.footerCell],
  addRow: [],
};

function getColumnStyle(section: Section, column: Column): readonly (string | null | undefined)[] {
  if (section === 'header') return [column.headerClassName, column.headerStyle];
  if (section === 'body') return [column.className, column.style];
  return section === 'footer' ? [column.footerClassName, column.footerStyle] : [];
}

/**
 * Returns false for a column that isn't frozen, which the callers' filters drop.
 */
export const frozenClassOf = ({ frozenEdge }: Column): string | false =>
  frozenEdge === 'start' ? tableClass.frozenStart : frozenEdge === 'end' && tableClass.frozenEnd;

/**
 * Returns the style of each column's cells in a section. It's the same for all rows, so it's only computed once for
 * each rendering.
 */
export function stylesOf({ columns, theme, read }: TableHost, section: Section): readonly CellStyle[] {
  const isSticky = theme.layout === 'sticky';
  const hasLines = read('verticalGridVisible') === 'enabled';
  return columns.all.map((column) => {
    const [className, style] = getColumnStyle(section, column);
    // Conditions that don't hold leave false or undefined here, and the filter below removes them.
    // Frozen columns get their class in the sticky layout only, except in the add row, which gets
    // it in any layout.
    const names = [
      ...sectionClasses[section],
      hasLines && tableClass.verticalGrid,
      (isSticky || section === 'addRow') && frozenClassOf(column),
      section === 'header' && column.sortable === 'enabled' && tableClass.sortable,
      section === 'header' && isSticky && column.showRequired && tableClass.showRequired,
      className,
    ];
    return { className: names.filter(Boolean).join(' '), style };
  });
}

/** Keeps the cell's existing classes. */
export function styleCell(cell: HTMLElement, cellStyle: CellStyle | undefined): void {
  // An index beyond the last column has no style, so such a cell stays as it is.
  if (!cellStyle) return;
  // classList.add throws on an empty string or on a name with spaces, so the joined names are
  // split and blanks dropped.
  if (cell.className === '') cell.className = cellStyle.className;
  else cell.classList.add(...cellStyle.className.split(' ').filter(Boolean));
  if (cellStyle.style) applyMergedInlineStyles(cell, cell.style.cssText, cellStyle.style);
}

/** Returns the classes of a cell with a check box. */
export function selectorCellClass({ theme, read }: TableHost, name: string): string {
  const frozen = theme.layout === 'sticky' && tableClass.frozenStart;
  return [name, frozen, read('verticalGridVisible') === 'enabled' && tableClass.verticalGrid].filter(Boolean).join(' ');
}
