/*
 * Draws three bars and shows a table of values in a tooltip when one is clicked. The bars and the
 * tooltip belong to the same context, which the returned function destroys.
 */
import { Context, Displayable } from 'kxs/kxplx-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './paint.css';

const COLORS = ['var(--accent)', 'var(--done)', 'var(--wait)'];

export const piece: Piece = {
  title: 'Tooltips',
  render(host) {
    const drawing = make('div', { className: 'paint-sample' });
    host.append(make('p', { className: 'workbench-note', textContent: 'Press a bar to see its values.' }), drawing);
    const context = new Context(drawing);
    for (const [index, color] of COLORS.entries()) {
      const bar = new Displayable(context, 'rect');
      // Heights are 24, 48 and 72. As y is 72 minus the height, all bars stand on the same line.
      const height = 24 * (index + 1);
      bar.SetSvgProperty('x', 44 * index).SetSvgProperty('y', 72 - height);
      bar.SetSvgProperty('width', 40).SetSvgProperty('height', height);
      bar.setSolidFill(color);
      context.getStage().addChild(bar);
      const text = `<table><tr><td>Month</td><td><b>${index + 1}</b></td></tr><tr><td>Calls</td><td><b>${height}</b></td></tr></table>`;
      bar.addEvtListener('click', () => {
        // Read at each click, so a change of the page's direction counts for the next tooltip.
        context.setReadingDirection(getComputedStyle(host).direction === 'rtl' ? 'rtl' : 'ltr');
        // Points at the middle of the bar's upper edge, for the second bar 64, 24 on the stage.
        const { x, y } = context.stageToPageCoords(44 * index + 20, 72 - height);
        context.getTooltipManager().showDatatip(x, y, text, color);
      });
    }
    return () => context.destroy();
  },
};
