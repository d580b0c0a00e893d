import { Gantt } from 'kxs/kxgantt-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { createScaleConverters } from 'kxs/kxtimeaxis-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createProjects } from './samples/projects.ts';
import './gantt.css';

export const piece: Piece = {
  title: 'Gantt',
  render(host) {
    const { start, end, rows, dependencies } = createProjects(2000, 20, 10_000);
    const drawing = make('div', { className: 'gantt-sample kx-gantt kx-plxbase' });
    host.append(drawing);
    const context = new Context(drawing);
    context.setReadingDirection(getComputedStyle(drawing).direction === 'rtl' ? 'rtl' : 'ltr');
    const gantt = new Gantt(context);
    context.getStage().addChild(gantt);
    gantt.render(
      {
        start,
        end,
        rows,
        dependencies,
        majorAxis: { scale: 'months', zoomOrder: ['years', 'months', 'weeks'] },
        minorAxis: { scale: 'weeks', zoomOrder: ['months', 'weeks', 'days'] },
        gridlines: { horizontal: 'visible', vertical: 'visible' },
        scrollbars: { horizontal: 'on', vertical: 'on' },
        _resources: { converter: createScaleConverters(), firstDayOfWeek: 1 },
      },
      drawing.clientWidth,
      480,
    );
    return () => context.destroy();
  },
};
