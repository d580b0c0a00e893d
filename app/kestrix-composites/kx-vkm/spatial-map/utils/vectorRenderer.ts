/*
 * Draws the country outlines with MapLibre, then streets if available, and reports the user's
 * gestures through `onMove` and `onMoveEnd`. MapLibre fires the same events for gestures and for
 * `show`, so a flag shared by `show` and the two handlers keeps the owner's own movements from
 * being reported back.
 */
import { type StyleSpecification, setWorkerUrl, Map as VectorMap } from 'maplibre-gl';
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import { log, util } from 'vkcore';
import { MAP_STYLE_END_POINT } from '../../../../vocabulary/endPoints.ts';
import { maxZoom, minZoom } from './projection.ts';
import type { Renderer, RendererOptions } from './renderer.ts';
import 'maplibre-gl/dist/maplibre-gl.css';

function outlineStyle({ container, outlines }: RendererOptions): StyleSpecification {
  // Read only once, so a later change of the container's CSS doesn't recolor the outlines.
  const { fill, color } = getComputedStyle(container);
  return {
    version: 8,
    sources: { countries: { type: 'geojson', data: outlines, maxzoom: 8 } },
    layers: [
      { id: 'land', type: 'fill', source: 'countries', paint: { 'fill-color': fill } },
      { id: 'borders', type: 'line', source: 'countries', paint: { 'line-color': color } },
    ],
  };
}

/** Shows the outlines first. Streets replace them if a map style is configured and the app is online. */
export function createVectorRenderer(options: RendererOptions): Renderer {
  const { container, view, label } = options;
  const logger = log.VKCoreLogger.getLogger();
  setWorkerUrl(workerUrl);
  const map = new VectorMap({
    container,
    style: outlineStyle(options),
    center: [view.longitude, view.latitude],
    zoom: view.zoom,
    minZoom,
    maxZoom,
    maxPitch: 0,
    dragRotate: false,
    touchPitch: false,
    attributionControl: MAP_STYLE_END_POINT ? { compact: true } : false,
    locale: { 'Map.Title': label },
  });
  // `dragRotate` doesn't cover the two-finger gesture or the keyboard. The pins are placed for a
  // map with north at the top, so any rotation would separate them from their points.
  map.touchZoomRotate.disableRotation();
  map.keyboard.disableRotation();
  // Logs only the first error, since every tile fails without a connection. Omits the message of the error, since it
  // may contain a URL with a key.
  let hasFailed = false;
  map.on('error', () => {
    if (!hasFailed) logger.warn('Failed to load a part of the map');
    hasFailed = true;
  });
  if (MAP_STYLE_END_POINT && util.Utility.isOnline()) {
    map.on('load', () => map.setStyle(MAP_STYLE_END_POINT));
  }

  map.once('idle', () => container.classList.add('spatial-map-drawn'));
  let isMovedByOwner = false;
  map.on('move', () => {
    const { lat, lng } = map.getCenter();
    if (!isMovedByOwner) options.onMove({ latitude: lat, longitude: lng, zoom: map.getZoom() });
  });
  map.on('moveend', () => {
    if (!isMovedByOwner) options.onMoveEnd();
  });
  return {
    surface: map.getCanvasContainer(),
    show({ latitude, longitude, zoom }) {
      // `jumpTo` fires `move` and `moveend` before it returns, so the flag covers exactly these
      // events and no later gesture.
      isMovedByOwner = true;
      map.jumpTo({ center: [longitude, latitude], zoom });
      isMovedByOwner = false;
    },
    destroy() {
      // The container outlives the map. With the class left on it, a next map there would count as
      // drawn before its first frame.
      container.classList.remove('spatial-map-drawn');
      map.remove();
    },
  };
}
