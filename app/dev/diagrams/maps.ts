import { createWidget } from 'kxs/kxcomponentcore';
import { KxThematicMap } from 'kxs/kxthematicmap';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { describeMap, maps } from './samples/maps.ts';
import './maps.css';

export const piece: Piece = {
  title: 'Thematic maps',
  render(host) {
    host.dataset.kxBindingProvider = 'none';
    const widgets = Object.entries(maps).map(([name, sample]) => {
      const drawing = make('div', { className: 'map-card-drawing' });
      host.append(make('h3', {}, name), make('div', { className: 'map-card' }, drawing));
      return createWidget(KxThematicMap, drawing, { ...describeMap(sample), panning: 'auto', zooming: 'auto' });
    });
    return () => {
      for (const widget of widgets) widget.destroy();
    };
  },
};
