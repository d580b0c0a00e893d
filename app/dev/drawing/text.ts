/*
 * Shows how texts are cut or wrapped to a given width and how they sit around their anchor point.
 * A slider sets the width, and each change draws all the fitted samples again in the contexts they
 * already have. Below them, a grid of alignments is drawn once for each reading direction. Both
 * parts outline the dimensions that the text reports, so that these can be compared with what is
 * visible.
 */
import {
  BackgroundMultilineText,
  BackgroundOutputText,
  Context,
  CSSStyle,
  MultilineText,
  OutputText,
  Rect,
  Stroke,
  type TextNode,
  TextUtils,
} from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './text.css';

type Create = (context: Context) => TextNode;
type Direction = 'ltr' | 'rtl';

const sentence = 'Steamship company for water works and harbours';
const badge = new CSSStyle('background-color: var(--accent-soft); color: var(--accent); border-radius: 6px');
const dark = new CSSStyle('background-color: #4f546a; border: 2px solid #8a2b62; border-radius: 4px; font-weight: 600');

const twoLines: Create = (context) => {
  const text = new MultilineText(context, sentence);
  text.setMaxLines(2);
  return text;
};

/**
 * Functions, because each move of the slider needs a fresh text: fitting may have shortened the
 * one before.
 */
const fitted: Readonly<Record<string, Create>> = {
  'One line': (context) => new OutputText(context, sentence),
  'On a background': (context) => new BackgroundOutputText(context, sentence, 0, 0, dark),
  'Several lines': (context) => new MultilineText(context, sentence),
  'Two lines at most': twoLines,
  'Several lines on a background': (context) => new BackgroundMultilineText(context, sentence, 0, 0, badge),
  'With line breaks': (context) =>
    new MultilineText(context, 'Harbour Street 12\nBuilding at the back\nHamburg', 0, 0, undefined, true),
  Arabic: (context) => new OutputText(context, 'شركة السفن البخارية لأعمال المياه والموانئ'),
  'Arabic, several lines': (context) => new MultilineText(context, 'شركة السفن البخارية لأعمال المياه والموانئ'),
  // The families are several characters held together by joiners, and the flag is a pair of
  // letters. A cut inside such a group would show other pictures, which makes this a good test for
  // shortening.
  Emoji: (context) => new OutputText(context, 'At home 👩‍👩‍👧👨‍👩‍👦👩🏽‍🚀🇩🇪🏴‍☠️ and abroad'),
};

/** Outlines the dimensions that a text reports to layouts. */
function outline(context: Context, text: TextNode): Rect {
  // Takes the dimensions at the time of the call, so the text must have its alignment and position
  // before, and its final content too.
  const box = new Rect(context).setRect(text.getDimensions());
  box.setFill();
  box.setStroke(new Stroke('var(--accent-line)', 1, 1));
  return box;
}

function drawFitted(context: Context, create: Create, width: number): void {
  const stage = context.getStage();
  // Goes from the last child to the first, so the indexes still to come stay right even if a child
  // leaves the stage when it is destroyed.
  for (let at = stage.getNumChildren(); at > 0; at--) stage.getChildAt(at - 1)?.destroy();
  stage.removeChildren();
  const text = create(context);
  const isRtl = context.getReadingDirection() === 'rtl';
  text.setHorizAlignment(isRtl ? 'right' : 'left');
  // Starts 8 from the side where reading begins. In a container of 320 that is x = 8 from left to
  // right and x = 312 from right to left.
  text.setX(isRtl ? context.getContainer().clientWidth - 8 : 8).setY(4);
  // The outline must wait for the fitting, which can change the size of the text. A text that
  // doesn't fit gets no outline.
  if (TextUtils.fitText(text, width, 52, stage)) stage.addChild(outline(context, text));
}

/** Draws a text in each alignment. The anchor point of each text is the center of its cell. */
function drawAlignments(context: Context): void {
  const [cell, row] = [104, 44];
  const stage = context.getStage();
  (['left', 'center', 'right'] as const).forEach((horizontal, column) => {
    (['top', 'middle', 'central', 'bottom', 'auto'] as const).forEach((vertical, line) => {
      // Adding a half gives the center of the cell: the second column and third line have their
      // anchor at 156, 110.
      const [x, y] = [cell * (column + 0.5), row * (line + 0.5)];
      const text = new OutputText(context, vertical, x, y);
      text.setHorizAlignment(horizontal);
      text.setVertAlignment(vertical);
      const dot = new Rect(context, x - 2, y - 2, 4, 4);
      dot.setSolidFill('var(--accent)');
      // Later children are painted over earlier ones, so the text stays readable on top of the dot
      // and the outline.
      for (const node of [outline(context, text), dot, text]) stage.addChild(node);
    });
  });
}

export const piece: Piece = {
  title: 'Text',
  render(host) {
    const contexts: Context[] = [];
    const directionOfPage = getComputedStyle(host).direction === 'rtl' ? 'rtl' : 'ltr';
    // The element and the context get the same direction. The element is attached before its font
    // is read, because a detached one has no computed style.
    const createContext = (parent: HTMLElement, className: string, dir: Direction = directionOfPage) => {
      const drawing = make('div', { className: `text-sample ${className}`, dir });
      parent.append(drawing);
      const context = new Context(drawing);
      context.setReadingDirection(dir);
      context.setDefaultFontFamily(getComputedStyle(drawing).fontFamily);
      context.setDefaultFontSize('14px');
      contexts.push(context);
      return context;
    };

    const widthInput = make('input', { type: 'range', min: '0', max: '320', value: '160' });
    host.append(make('label', { className: 'text-room' }, 'Width for a text', widthInput));
    // Keeps each context with its create function, so moving the slider adds no contexts to the
    // list that is destroyed at the end.
    const samples = Object.entries(fitted).map(([name, create]) => {
      const tile = make('div', { className: 'workbench-tile' });
      host.append(tile);
      const context = createContext(tile, 'text-fitted');
      tile.append(make('small', { textContent: name }));
      return { context, create };
    });
    const draw = () => {
      for (const { context, create } of samples) drawFitted(context, create, widthInput.valueAsNumber);
    };
    widthInput.addEventListener('input', draw);
    // The slider sends no event for its initial value, so the first drawing is made here.
    draw();

    for (const [direction, heading] of [
      ['ltr', 'From left to right'],
      ['rtl', 'From right to left'],
    ] as const) {
      host.append(make('h3', { textContent: heading }));
      drawAlignments(createContext(host, 'text-places', direction));
    }
    return () => {
      for (const context of contexts) {
        context.getStage().destroy();
        context.destroy();
      }
    };
  },
};
