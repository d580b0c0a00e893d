/*
 * Shows a workbench page with one tile for each kind and state of button. Each entry in `samples`
 * draws into a context of its own, so the tiles don't affect each other. `render` builds the
 * tiles, runs the entries and returns a function that destroys all the contexts again.
 */
import { Button, Context, IconButton, Matrix, Path, Rect, TransientButton } from 'kxs/kxplx-toolkit';
import { type IconName, icons } from '../../icons/names.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './paint.css';

/** Code point of the first icon in the font. The others follow in the order of `icons`. */
const FIRST_ICON = 0xe000;

/**
 * The character depends on the position in `icons`: the fifth name has index 4 and gets 0xe004.
 * Reordering the names without the font would therefore show wrong icons.
 */
const styleOf = (name: IconName) => ({
  character: String.fromCodePoint(FIRST_ICON + Object.keys(icons).indexOf(name)),
  transform: new Matrix(),
});

/**
 * Returns the button, so that a sample can go on to set its state.
 */
function addIconButton(context: Context, chroming: string, name: IconName): IconButton {
  const button = new IconButton(context, chroming, { style: styleOf(name), size: 24 });
  button.setTooltip(name);
  button.setTranslate(52, 24);
  context.getStage().addChild(button);
  return button;
}

/** Draws a triangle that points down, in a colored box. */
function drawState(context: Context, color: string): Rect {
  const background = new Rect(context, 0, 0, 40, 32);
  background.setCornerRadius(8, 8);
  background.setSolidFill(color);
  // The corners are at (13, 12), (27, 12) and (20, 21), which centers the triangle across the 40
  // pixel wide box.
  const mark = new Path(context, 'M13 12h14l-7 9z');
  mark.setSolidFill('var(--on-accent)');
  // As a child of the box, the triangle appears and disappears with it.
  background.addChild(mark);
  return background;
}

const samples: Readonly<Record<string, (context: Context) => void>> = {
  Outlined: (context) => addIconButton(context, 'outlined', 'search'),
  Borderless: (context) => addIconButton(context, 'borderless', 'search'),
  Toggle: (context) => addIconButton(context, 'outlined', 'star').setToggleEnabled(true),
  Toggled: (context) => {
    const button = addIconButton(context, 'outlined', 'star');
    button.setToggleEnabled(true);
    // Enabling toggling only makes the button switchable. This call puts it in the pressed state
    // from the start.
    button.setToggled(true);
  },
  Disabled: (context) => addIconButton(context, 'outlined', 'search').setEnabled(false),
  'With keyboard focus': (context) => addIconButton(context, 'outlined', 'search').showKeyboardFocusEffect(),
  'Only shown near the pointer': (context) => {
    const button = new TransientButton(context, styleOf('plus'), 16);
    button.setTranslate(48, 20);
    context.getStage().addChild(button);
  },
  'Custom drawing': (context) => {
    // Each state gets a separate drawing, because the button shows one of the three at a time.
    const [up, over, down] = ['var(--accent)', 'var(--accent-press)', 'var(--ink)'].map((color) =>
      drawState(context, color),
    );
    const button = new Button(context, { up, over, down });
    button.setToggleEnabled(true);
    button.setTranslate(44, 20);
    context.getStage().addChild(button);
  },
};

export const piece: Piece = {
  title: 'Buttons',
  render(host) {
    const grid = make('div', { className: 'workbench-grid' });
    host.append(grid);
    const contexts = Object.entries(samples).map(([name, draw]) => {
      const drawing = make('div', { className: 'paint-sample' });
      // The tile is in the grid before the context is created on its drawing element.
      grid.append(make('div', { className: 'workbench-tile' }, drawing, make('small', { textContent: name })));
      const context = new Context(drawing);
      draw(context);
      return context;
    });
    // The caller has to run this when the page closes. For each context, the stage with its
    // contents goes first, then the context itself.
    return () => {
      for (const context of contexts) {
        context.getStage().destroy();
        context.destroy();
      }
    };
  },
};
