/*
 * Shows each marker and shape in a table with one column per state, after a row of markers that
 * react to the pointer. The tables hold functions instead of shapes, so that each cell can create
 * a shape of its own in its own context. A cell creates the shape, puts it on the stage and then
 * applies the state. The contexts are collected for the function that render returns.
 */
import {
  Circle,
  Context,
  ImageMarker,
  Line,
  Path,
  Polygon,
  PolygonUtils,
  Polyline,
  Rect,
  type Shape,
  SimpleMarker,
  type SimpleMarkerOptions,
  Stroke,
} from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './shapes.css';

type Create = (context: Context) => Shape;

/**
 * The keys are the column headings, in this order. A state changes the shape for good, so a shape
 * can't be used for a second column.
 */
const states: Readonly<Record<string, (shape: Shape) => void>> = {
  Plain: () => {},
  Hover: (shape) => shape.showHoverEffect(),
  Selected: (shape) => shape.setSelected(true),
  'Selected, hover': (shape) => {
    // Both calls are made on the same shape, so this column shows how the two effects combine.
    shape.setSelected(true);
    shape.showHoverEffect();
  },
  Hollow: (shape) => shape.setHollow('var(--accent)', 2),
};

/** Draws a marker with its default borders. */
const markerOf =
  (type: string, options?: SimpleMarkerOptions): Create =>
  (context) => {
    const marker = new SimpleMarker(context, type, 22, 22, 24, 20, options);
    marker.setDataColor('#8a2b62');
    marker.setSolidFill('var(--accent)');
    return marker;
  };

/** Draws a shape with the borders of the style sheet. */
const styled =
  (create: Create): Create =>
  (context) => {
    // Sets the fill and the class last and leaves the rest to the create function, such as rounded
    // corners or the stroke alignment.
    const shape = create(context);
    shape.setSolidFill('var(--accent)');
    shape.setFeedbackClassName('kx-plx-selectable');
    return shape;
  };

const stroked =
  (create: Create): Create =>
  (context) => {
    const shape = create(context);
    const strokeOf = (color: string, width: number) => new Stroke(color, 1, width);
    shape.setStroke(strokeOf('var(--accent)', 2.5));
    // Hovering and selection keep the line of 2.5 and pair it with one of 7. Just the color of the
    // wide one differs between the two states.
    shape.setHoverStroke(strokeOf('var(--accent)', 2.5), strokeOf('var(--accent-line)', 7));
    shape.setSelectedStroke(strokeOf('var(--accent)', 2.5), strokeOf('var(--ink)', 7));
    return shape;
  };

/**
 * The markup must be encoded, because the "#" of a color would otherwise end the data and start
 * the fragment. The only bare "#" is the one in the ending.
 */
function drawPicture(color: string): string {
  const paths = `<path fill="${color}" d="M0 0h24v24H0z"/><path fill="#fff" d="M4 20 12 6l8 14z"/>`;
  return `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${paths}</svg>`)}#.`;
}

const pictureOf =
  (borderRadius?: string): Create =>
  (context) => {
    // map also passes an index, which drawPicture ignores; a second parameter there would receive
    // it. Three colors give three pictures, so the empty string below just satisfies the type
    // checker.
    const [source, sourceHover, sourceSelected] = ['#4f546a', '#b0668f', '#8a2b62'].map(drawPicture);
    const images = { source: source ?? '', sourceHover, sourceSelected };
    const marker = new ImageMarker(context, 22, 22, 28, 28, { ...images, borderRadius });
    marker.setStroke(new Stroke('var(--ink)', 1, 1.5));
    return marker;
  };

/**
 * Has the place and size of the plain Rect in the table, but square corners and a stroke that is
 * aligned to the outside.
 */
const outerStroke: Create = (context) => {
  const rect = new Rect(context, 12, 14, 20, 16);
  rect.setStrokeAlignment('outer');
  return rect;
};

/**
 * The outer keys become the headings of the tables and the inner keys the names of the rows, both
 * in the order given here.
 */
const tables: Readonly<Record<string, Readonly<Record<string, Create>>>> = {
  Markers: {
    circle: markerOf('circle'),
    ellipse: markerOf('ellipse'),
    square: markerOf('square'),
    rectangle: markerOf('rectangle'),
    'round corners': markerOf('square', { borderRadius: '6' }),
    diamond: markerOf('diamond'),
    triangleUp: markerOf('triangleUp'),
    triangleDown: markerOf('triangleDown'),
    plus: markerOf('plus'),
    star: markerOf('star'),
    human: markerOf('human'),
    'custom path': markerOf('M0 10 10 0 20 10 10 14z'),
    picture: pictureOf(),
    'round picture': pictureOf('50%'),
  },
  'Shapes with borders from the style sheet': {
    Rect: styled((context) => new Rect(context, 12, 14, 20, 16).setCornerRadius(4, 4)),
    'Rect, outer': styled(outerStroke),
    Circle: styled((context) => new Circle(context, 22, 22, 10)),
    Polygon: styled((context) => new Polygon(context, PolygonUtils.getRegularPolygonPoints(22, 22, 6, 11, 0))),
    Path: styled((context) => new Path(context, 'M22 32C8 22 12 12 22 17c10-5 14 5 0 15z')),
  },
  'Lines with strokes': {
    Line: stroked((context) => new Line(context, 10, 22, 34, 22)),
    Polyline: stroked((context) => new Polyline(context, [8, 30, 17, 16, 26, 26, 36, 12])),
  },
};

/** Draws markers that react to hovering and clicks. */
function drawLive(context: Context): void {
  // Centers are 44 apart, from 22 to 242, so the last marker ends at 254 and the drawing must be
  // at least that wide.
  ['circle', 'square', 'diamond', 'triangleUp', 'star', 'human'].forEach((type, index) => {
    const marker = new SimpleMarker(context, type, 22 + 44 * index, 22, 24, 24);
    marker.setSolidFill('var(--accent)');
    marker.setFeedbackClassName('kx-plx-selectable-marker');
    marker.setSelectable(true);
    marker.addEvtListener('mouseover', () => marker.showHoverEffect());
    marker.addEvtListener('mouseout', () => marker.hideHoverEffect());
    // Asks the marker for its state instead of keeping a copy, so a second click takes the
    // selection back.
    marker.addEvtListener('click', () => marker.setSelected(!marker.isSelected()));
    context.getStage().addChild(marker);
  });
}

export const piece: Piece = {
  title: 'Shapes and markers',
  render(host) {
    const contexts: Context[] = [];
    // Each call adds a context. The tables have 21 rows with 5 states, which with the live row
    // makes 106 contexts to destroy.
    const draw = (parent: HTMLElement, drawContent: (context: Context) => void, className = '') => {
      const drawing = make('div', { className: `shape-sample ${className}` });
      parent.append(drawing);
      const context = new Context(drawing);
      contexts.push(context);
      drawContent(context);
    };

    host.append(make('h3', { textContent: 'Markers that react to hovering and clicks' }));
    draw(host, drawLive, 'shape-sample-wide');
    for (const [heading, rows] of Object.entries(tables)) {
      const body = make('tbody');
      // The empty name becomes a plain cell above the column of row names; the others become
      // header cells.
      const names = ['', ...Object.keys(states)].map((textContent) => make(textContent ? 'th' : 'td', { textContent }));
      const table = make('table', { className: 'shape-states' }, make('thead', {}, make('tr', {}, ...names)), body);
      // The table joins the host before its rows are filled, so each context is created in an
      // element that is already in place.
      host.append(make('h3', { textContent: heading }), table);
      for (const [name, create] of Object.entries(rows)) {
        const row = make('tr', {}, make('th', { textContent: name }));
        body.append(row);
        for (const show of Object.values(states)) {
          const cell = make('td');
          row.append(cell);
          draw(cell, (context) => {
            const shape = create(context);
            context.getStage().addChild(shape);
            // Applied once the shape is on the stage, after the create function has set its fill
            // and strokes.
            show(shape);
          });
        }
      }
    }
    return () => {
      for (const context of contexts) {
        // The stage goes first, while its context still exists.
        context.getStage().destroy();
        context.destroy();
      }
    };
  },
};
