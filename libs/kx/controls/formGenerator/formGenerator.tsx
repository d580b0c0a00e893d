/*
 * Renders a form from a list of controls, in rows or in columns. `VFormGenerator` picks one of two
 * layouts; these share the container and its classes, and differ in how they group the cells. A
 * cell then settles the label's edge and width, and `LabelledContent` either hands the label text
 * to the field or renders a separate label that refers to it. Theme defaults are read when a
 * layout is created and passed down to the cells.
 */
import { Component, type ComponentChildren, cloneElement, h, type JSX } from 'preact';
import { useMemo } from 'preact/hooks';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import '../label/label.ts';
import '../form/form.css';
import './formGenerator.css';

type Content = JSX.Element | readonly JSX.Element[] | null | undefined;

export interface FormControl {
  /** The field, or a function that returns it for each render. */
  readonly content: Content | (() => Content);
  readonly labelText?: string | undefined;
  /** Defaults to the theme's edge. */
  readonly labelEdge?: 'start' | 'top' | 'inside' | 'none' | 'provided' | undefined;
  readonly labelWidth?: string | undefined;
  /** "formLayout" for a form inside the form. */
  readonly contentType?: 'formLayout' | undefined;
  /**
   * Without a key, a control is known by its index, so inserting one before it can hand its
   * rendered field to another control.
   */
  readonly key?: string | number | undefined;
}

interface LayoutProps {
  readonly formControls?: readonly FormControl[];
  /** With 0, `maxColumns` applies. */
  readonly columns?: number;
  readonly maxColumns?: number;
  readonly colspanWrap?: 'nowrap' | 'wrap';
  readonly labelWrapping?: 'wrap' | 'truncate';
  readonly readonly?: boolean;
  readonly userAssistanceDensity?: 'efficient' | 'reflow' | 'compact';
}

export interface FormGeneratorProps extends LayoutProps {
  readonly direction?: 'row' | 'column';
}

interface ThemeDefaults {
  readonly columnGap: string;
  readonly labelEdge: FormControl['labelEdge'];
}

/**
 * The theme's JSON can hold anything, so both values are checked. A gap that isn't a string
 * becomes `0px`, with its unit because it's subtracted from a percentage in `calc()`; an unknown
 * edge becomes undefined, which leads to no label.
 */
function readTheme(): ThemeDefaults {
  const themeOptions = ThemeUtils.parseJSONFromFontFamily('kx-form-layout-option-defaults');
  const [columnGap, labelEdge] = [themeOptions?.columnGap, themeOptions?.labelEdge];
  const edges = ['start', 'top', 'inside', 'none', 'provided'] as const;
  return {
    columnGap: typeof columnGap === 'string' ? columnGap : '0px',
    labelEdge: edges.find((edge) => edge === labelEdge),
  };
}

/** Returns the width of a cell in a row with equal columns. */
function getWidth(columns: number, columnGap: string): string {
  // Cells and gaps together fill the row: with 3 columns and a gap of 16px, a row of 632px has
  // cells of 200px.
  return columns === 1 ? '100%' : `calc((100% / ${columns}) - (${columnGap} * ${columns - 1} / ${columns}))`;
}

/**
 * The maximum keeps the cells of a partly filled last row from growing into the free space.
 */
const flex = (grow: number, width: string) => ({ flex: `${grow} ${grow} ${width}`, width, maxWidth: width });

interface LabelledProps {
  readonly labelText: string;
  readonly labelEdge: FormControl['labelEdge'];
  readonly labelWidth: string;
  readonly content: Content;
}

function LabelledContent({ content, labelText, labelEdge, labelWidth }: LabelledProps): ComponentChildren {
  // Called before the first return, as hooks must run on every render. The ID stays the same while
  // the component is mounted, so label and field remain linked.
  const generatedId = useMemo(getUniqueId, []);
  const fields = [content].flat().filter((each) => each !== null && each !== undefined);
  if (fields.length === 0) return null;
  const field = fields.length === 1 ? fields[0] : undefined;
  if (labelEdge !== 'start' && labelEdge !== 'top') {
    // Several fields can't share one hint, so they are returned as they are and `labelText` isn't
    // shown.
    if (!field) return content;
    const isInside = labelEdge === 'inside';
    // `provided` and an unset edge end up as `none` too.
    return cloneElement(field, isInside ? { labelEdge, labelHint: labelText } : { labelEdge: 'none' });
  }
  // Several fields share this label, and keep their own names.
  const id = field && (field.props.id ?? generatedId);
  const label = h('kx-label', { key: 'label', for: id }, labelText);
  // The clone's properties win over those the field was created with, apart from an ID of its own,
  // which was taken over above.
  const control = field ? cloneElement(field, { id, labelEdge: 'provided' }) : content;
  if (labelEdge === 'top') return [label, control];
  return [
    <div key="start" class="kx-formlayout-inline-label" style={flex(0, labelWidth)}>
      {label}
    </div>,
    <div key="value" class="kx-formlayout-inline-value" style={flex(1, `calc(100% - ${labelWidth})`)}>
      {control}
    </div>,
  ];
}

/** A cell with a field and its label. Without a field, it stays empty. */
function Cell({ control, theme, totalColumns }: { control: FormControl; theme: ThemeDefaults; totalColumns: number }) {
  const { content, labelText = '', labelEdge = theme.labelEdge, labelWidth = '33%', contentType } = control;
  const nestedClass = contentType === 'formLayout' ? ' kx-formlayout-nested-formlayout' : '';
  const display = labelEdge === 'start' ? { display: 'flex' } : {};
  return (
    <div
      class={`kx-flex-item${nestedClass}`}
      style={{ ...flex(1, getWidth(totalColumns, theme.columnGap)), ...display }}
    >
      <LabelledContent
        {...{ labelText, labelEdge, labelWidth }}
        content={typeof content === 'function' ? content() : content}
      />
    </div>
  );
}

/** Base class that renders the cells of a form and their container. */
abstract class Layout extends Component<LayoutProps> {
  protected readonly theme = readTheme();

  protected get columns(): number {
    const { columns = 0, maxColumns = 1 } = this.props;
    // RowLayout divides by this number, so it must be at least 1.
    return columns > 0 ? columns : maxColumns;
  }

  protected abstract readonly directionClass: string;
  protected abstract readonly style: Readonly<Record<string, string | number>>;
  protected abstract renderCells(controls: readonly FormControl[]): ComponentChildren;

  override render({ columns = 0, readonly, userAssistanceDensity = 'efficient', labelWrapping }: LayoutProps) {
    const classes = [
      'kx-form',
      readonly ? '' : 'kx-enabled',
      userAssistanceDensity === 'efficient' ? 'kx-efficient' : '',
      labelWrapping === 'truncate' ? 'kx-formlayout-labels-nowrap' : '',
      columns > 0 ? 'kx-form-layout-no-min-column-width' : '',
      this.directionClass,
    ];
    return (
      <div class={`kx-form-layout kx-formlayout-max-cols-${this.columns}`}>
        <div data-kx-context="" data-kx-internal="" class={classes.filter(Boolean).join(' ')} style={this.style}>
          {this.renderCells(this.props.formControls ?? [])}
        </div>
      </div>
    );
  }
}

/** Fills one column after the other. */
class ColumnLayout extends Layout {
  protected readonly directionClass = 'kx-form-cols';

  protected get style() {
    return { columnCount: this.columns, columnGap: this.theme.columnGap };
  }

  /**
   * CSS columns already divide the width, so a cell takes the full width of its column.
   */
  protected renderCells(controls: readonly FormControl[]) {
    return controls.map((control, index) => (
      <div key={control.key ?? index} class="kx-flex" data-kx-internal="">
        <Cell control={control} theme={this.theme} totalColumns={1} />
      </div>
    ));
  }
}

/** Fills one row after the other. */
class RowLayout extends Layout {
  protected readonly directionClass = 'kx-form-rows';

  protected readonly style = {};

  protected renderCells(controls: readonly FormControl[]) {
    const { columns, theme } = this;
    const cells = controls.map((control, index) => (
      <Cell key={control.key ?? index} control={control} theme={theme} totalColumns={columns} />
    ));
    // Five cells in 2 columns make 3 rows, of 2, 2 and 1.
    const rows = Array.from({ length: Math.ceil(cells.length / columns) }, (_, row) =>
      cells.slice(row * columns, (row + 1) * columns),
    );
    // Rows are keyed by position, and the keys of the controls count within their row, so a field
    // that moves to another row is created anew.
    return rows.map((row, index) => (
      <div key={index} class="kx-flex" style={{ columnGap: theme.columnGap }} data-kx-internal="">
        {row}
      </div>
    ));
  }
}

/** Renders a list of fields in columns, with their labels. */
export class VFormGenerator extends Component<FormGeneratorProps> {
  /**
   * The layouts are different component types, so a new direction discards the rendered fields and
   * creates them again.
   */
  override render({ direction, ...props }: FormGeneratorProps) {
    return direction === 'column' ? <ColumnLayout {...props} /> : <RowLayout {...props} />;
  }
}
