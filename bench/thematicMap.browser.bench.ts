/*
 * Compares drawing and zooming a map of US counties in `ThematicMap` and in ECharts. Both use the
 * same shapes: the county paths of the `kxs` base map are converted to GeoJSON once, while the
 * module loads, and registered with ECharts. Each side is then wrapped as an object that can draw,
 * zoom and end, so one function can drive both. Layout is read after each step, so its cost is
 * part of the result.
 */
import 'app/dev/basemaps/kxthematicmap-usa-counties.js';
import 'app/theme/index.css';
import { MapChart } from 'echarts/charts';
import * as echarts from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import { Context, PathUtils } from 'kxs/kxplx-toolkit';
import { PlxBaseMapManager, ThematicMap } from 'kxs/kxthematicmap-toolkit';
import { cleanUp, type Drawn, height, makeHost, show, width } from './drawings.ts';
import { measure } from './harness.ts';

echarts.use([MapChart, SVGRenderer]);

const steps = 10;
const basemap = 'usa';
const layer = 'counties';

/** Returns the corners of each ring in a path. In the path, each corner is relative to the previous one. */
function ringsOf(path: string): number[][][] {
  // Each ring ends with "z", so the piece after the last one is dropped. Command letters are
  // dropped too, which requires that the numbers come in pairs of x and y.
  return path
    .split('z')
    .slice(0, -1)
    .map((ring) => {
      const numbers = PathUtils.createPathArray(ring).filter((part) => typeof part === 'number');
      // Every ring starts again from the origin, so its first pair is absolute and the others add
      // to it. The numbers 10, 20, 5, 0, 0, 5 become [10, -20], [15, -20], [15, -25]. The sign of
      // y flips because it grows downwards in SVG but upwards on a map.
      let [x, y] = [0, 0];
      return Array.from({ length: numbers.length / 2 }, (_, corner) => {
        x += numbers[2 * corner] ?? 0;
        y += numbers[2 * corner + 1] ?? 0;
        return [x, -y];
      });
    });
}

const labels = PlxBaseMapManager.getAreaLabels(basemap, layer);
/**
 * Each ring becomes a polygon of its own, so none is taken as a hole in another.
 */
const features = Object.entries(PlxBaseMapManager.getAreaPaths(basemap, layer)).map(([id, path]) => ({
  type: 'Feature' as const,
  properties: { name: id, longName: labels[id]?.[1] },
  geometry: { type: 'MultiPolygon' as const, coordinates: ringsOf(path).map((ring) => [ring]) },
}));

// Must run before the first drawing, because the series refers to the map by this name.
echarts.registerMap(layer, { type: 'FeatureCollection', features });

interface ZoomableMap extends Drawn {
  zoom(factor: number): void;
}

function makeOurs(): ZoomableMap {
  const host = makeHost();
  const context = new Context(host);
  const map = new ThematicMap(context);
  context.getStage().addChild(map);
  return {
    draw: () =>
      map.render(
        { basemap, areaLayers: [{ layer, labelDisplay: 'off' }], panning: 'auto', zooming: 'auto' },
        width,
        height,
      ),
    zoom: (factor) => map.getPanZoomCanvas()?.zoomBy(factor),
    end: () => {
      map.destroy();
      context.destroy();
      host.remove();
    },
  };
}

function makeTheirs(): ZoomableMap {
  const host = makeHost();
  const chart = echarts.init(host, null, { renderer: 'svg', width, height });
  return {
    draw: () => {
      chart.setOption({
        animation: false,
        series: [{ id: 'map', type: 'map', map: layer, roam: true, aspectScale: 1 }],
      });
      // ECharts otherwise paints in a later frame, which the measurement would miss.
      chart.getZr().flush();
    },
    zoom: (zoom) => {
      // Zooms around the middle of the drawing. The factor is relative to the current zoom, so
      // repeated calls multiply.
      const origin = { originX: width / 2, originY: height / 2 };
      chart.dispatchAction({ type: 'geoRoam', componentType: 'series', seriesId: 'map', zoom, ...origin });
      chart.getZr().flush();
    },
    end: () => {
      chart.dispose();
      host.remove();
    },
  };
}

const makeMap = (side: 'work' | 'baseline') => (side === 'work' ? makeOurs : makeTheirs)();

measure({
  name: 'map/draw the 3,100 counties of the USA',
  prepare: makeMap,
  work: (map) => [map.draw(0), document.body.offsetHeight],
  baseline: (map) => [map.draw(0), document.body.offsetHeight],
  cleanUp,
  goal: 1,
});

function zoomIn(map: ZoomableMap): unknown {
  // Ten steps of 1.1 enlarge the map about 2.6 times. The layout is read after each, so that the
  // browser can't put off the work and do it once for all steps.
  for (let step = 0; step < steps; step++) {
    map.zoom(1.1);
    document.body.getBoundingClientRect();
  }
  return map;
}

measure({
  name: 'map/zoom into the counties of the USA',
  prepare: (side) => show(makeMap(side)),
  work: zoomIn,
  baseline: zoomIn,
  cleanUp,
  goal: 1,
});
