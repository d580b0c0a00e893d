/*
 * Shows a workbench page with samples of fills, patterns, strokes and effects, grouped under
 * headings. `samples` maps each heading to named functions, most of which start from the box that
 * `addBox` puts on the stage and then change it. `render` gives each function a context of its own
 * and returns a function that destroys them all.
 */
import {
  ClipPath,
  Container,
  Context,
  Displayable,
  type Fill,
  LinearGradientFill,
  Mask,
  PatternFill,
  Rectangle,
  Shadow,
  Stroke,
} from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './paint.css';

const ACCENT = 'var(--accent)';
/**
 * Combined with two sizes below, these give 12 tiles with names such as `smallChecker`.
 */
const PATTERNS = ['DiagonalLeft', 'DiagonalRight', 'Crosshatch', 'Checker', 'Triangle', 'Diamond'] as const;

/** Adds a box that is smaller than the drawing, to leave space for shadows. */
function addBox(context: Context, fill?: Fill): Displayable {
  // A margin of 8 on each side of the 112 by 56 box makes 128 by 72, the size that the mask sample
  // below covers.
  const box = new Displayable(context, 'rect');
  box.SetSvgProperty('x', 8).SetSvgProperty('y', 8).SetSvgProperty('width', 112).SetSvgProperty('height', 56);
  box.SetSvgProperty('rx', 6);
  // Without a fill, the box gets the plain accent color, which a caller can still replace
  // afterwards.
  if (fill) box.setFill(fill);
  else box.setSolidFill(ACCENT);
  context.getStage().addChild(box);
  return box;
}

/**
 * Return values are ignored, so a sample can simply return the box that it changed.
 */
const samples: Readonly<Record<string, Readonly<Record<string, (context: Context) => void>>>> = {
  Fills: {
    'One color': (context) => addBox(context),
    'Half transparent': (context) => addBox(context).setSolidFill(ACCENT, 0.5),
    'Gradient to the right': (context) => addBox(context, new LinearGradientFill(0, [ACCENT, 'var(--accent-soft)'])),
    'Gradient upwards': (context) => addBox(context, new LinearGradientFill(90, [ACCENT, 'var(--accent-soft)'])),
    'Gradient at 30 degrees': (context) => addBox(context, new LinearGradientFill(30, [ACCENT, 'var(--accent-soft)'])),
  },
  Patterns: Object.fromEntries(
    PATTERNS.flatMap((motif) =>
      (['small', 'large'] as const).map((size) => [
        `${size}${motif}`,
        (context: Context) => addBox(context, new PatternFill(`${size}${motif}`, ACCENT, 'var(--accent-soft)')),
      ]),
    ),
  ),
  Strokes: Object.fromEntries(
    ['solid', 'dashed', 'dotted'].map((style) => [
      style,
      (context: Context) => {
        // The box is refilled in the soft color, because a stroke in the accent color wouldn't
        // stand out from the default fill.
        const box = addBox(context);
        box.setSolidFill('var(--accent-soft)');
        box.setStroke(new Stroke(ACCENT, 1, 2, false, Stroke.getDefaultDashProps(style, 2)));
      },
    ]),
  ),
  Effects: {
    Shadow: (context) => addBox(context).addDrawEffect(new Shadow(0, 2, 2, 'rgba(0, 0, 0, 0.5)')),
    Clipped: (context) => {
      // Both shapes belong to one clip path, and the box shows through either of them. The circle
      // covers x from 16 to 64 and the rectangle from 72 to 112, so the 8 pixels between them stay
      // empty.
      const clip = new ClipPath();
      clip.addCircle(40, 36, 24);
      clip.addRect(72, 12, 40, 48, 8, 8);
      addBox(context).setClipPath(clip);
    },
    'Fading out': (context) =>
      addBox(context).setMask(
        new Mask(new LinearGradientFill(0, ['#fff', '#fff'], [1, 0], [0.3, 1]), new Rectangle(0, 0, 128, 72)),
      ),
    'Rotated as a group': (context) => {
      const group = new Container(context);
      // `addBox` has already put the box on the stage. Adding it to the group moves it there, so
      // the transforms of the group apply to it.
      group.addChild(addBox(context, new PatternFill('smallChecker', ACCENT)));
      context.getStage().addChild(group);
      // The transforms are set on the group and not on the box, so the pattern shrinks and turns
      // together with the shape.
      group.setScale(0.6, 0.6);
      group.setRotation(0.3);
      group.setTranslate(34, 0);
    },
  },
};

export const piece: Piece = {
  title: 'Paint',
  render(host) {
    // Flattens the contexts of all headings into one list, so that cleaning up needs a single
    // loop.
    const contexts = Object.entries(samples).flatMap(([heading, tiles]) => {
      const grid = make('div', { className: 'workbench-grid' });
      host.append(make('h3', { textContent: heading }), grid);
      return Object.entries(tiles).map(([name, draw]) => {
        const drawing = make('div', { className: 'paint-sample' });
        grid.append(make('div', { className: 'workbench-tile' }, drawing, make('small', { textContent: name })));
        const context = new Context(drawing);
        draw(context);
        return context;
      });
    });
    // Keeps hold of the contexts until the page closes. Stages are destroyed before their
    // contexts, as they belong to them.
    return () => {
      for (const context of contexts) {
        context.getStage().destroy();
        context.destroy();
      }
    };
  },
};
