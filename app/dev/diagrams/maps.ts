/*
 * Draws the sample maps as widgets, and draws them again when another language is chosen. Their
 * elements are created once and stay in place, while `draw` replaces the widgets inside them. The
 * map of districts is an element of its own that `draw` doesn't touch. The locale applies beyond
 * this piece, so the cleanup restores the one that was set before.
 */
import { createWidget } from 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { KxThematicMap } from 'kxs/kxthematicmap';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createDistricts } from './samples/districts.ts';
import { describeMap, maps } from './samples/maps.ts';
import './maps.css';

const languages: Readonly<Record<string, string>> = {
  English: 'en',
  Français: 'fr',
  Русский: 'ru',
  العربية: 'ar',
  日本語: 'ja',
};

export const piece: Piece = {
  title: 'Thematic maps',
  render(host) {
    const localeBefore = Config.getLocale();
    let widgets: readonly KxThematicMap[] = [];
    const drawings = Object.entries(maps).map(([name, sample]) => {
      const drawing = make('div', { className: 'map-card-drawing' });
      return { name, sample, drawing };
    });
    const end = () => {
      for (const widget of widgets) widget.destroy();
    };
    const draw = () => {
      // The new widgets use the same elements, so the old ones have to be destroyed first. At the
      // first call, the list is still empty.
      end();
      widgets = drawings.map(({ sample, drawing }) =>
        createWidget(KxThematicMap, drawing, { ...describeMap(sample), panning: 'auto', zooming: 'auto' }),
      );
    };
    const { map, visit } = createDistricts();
    // `draw` is handed to `setLocale` as a callback, so that the maps are drawn again with the new
    // locale and not before it's set.
    host.append(
      choice(Object.keys(languages), (language) => Config.setLocale(languages[language] ?? 'en', draw)),
      ...drawings.flatMap(({ name, drawing }) => [
        make('h3', {}, name),
        make('div', { className: 'map-card' }, drawing),
      ]),
      make('h3', {}, 'A map with outlines from the application, and visits'),
      make('div', { className: 'workbench-row' }, visit),
      make('div', { className: 'map-card' }, map),
    );
    draw();
    return () => {
      end();
      Config.setLocale(localeBefore);
    };
  },
};
