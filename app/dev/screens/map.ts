/*
 * Shows a map around Cork with buttons that add and remove markers, toggle the user's location and
 * read the bounds. The data sets are built once, when the module loads, and handed to the map on
 * request. Events of the map go to one handler, which updates the selection and an output line.
 */
import type { MapMarker } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/spatial-map/index.ts';

const cork = { latitude: 51.9, longitude: -8.47 };
/**
 * Used for an account and a contact, so that two markers of different types share one place.
 */
const mallow = [52.13, -8.64] as const;

/**
 * The index of a place becomes its key, so the keys start at 0 in each data set and are unique
 * only together with the object name. Mallow has the key 0 as an account and as a contact, which
 * is why "Remove one" also passes "Account".
 */
function markersOf(objectLabel: string, iconName: string, places: readonly MapMarker['coordinates'][]) {
  const type = { objectName: objectLabel, objectLabel, iconName, primaryKeyName: 'Id' };
  const markers = places.map((coordinates, primaryKeyValue) => ({ ...type, primaryKeyValue, coordinates }));
  return { name: 'nearby-object-markers', markers };
}

const accounts = markersOf('Account', 'building', [mallow, [51.65, -9.91], [52.26, -7.11], [52.8, -8.44]]);
const contacts = markersOf('Contact', 'person', [mallow, [52.06, -9.5]]);
/**
 * Sines scatter the points the same way at each load, between latitudes 52 and 53 and longitudes
 * -9.3 and -7.3. The factor 1.618 matters: with equal arguments, the points would lie on a
 * straight line.
 */
const leads = markersOf(
  'Lead',
  'person_add',
  Array.from({ length: 1000 }, (_, index) => [52.5 + Math.sin(index) / 2, -8.3 + Math.sin(index * 1.618)]),
);

export const piece: Piece = {
  title: 'Map',
  render(host) {
    const map = make('kx-vkm-spatial-map', { center: cork, zoomLevel: 6, currentLocation: cork });
    map.style.blockSize = '55dvh';
    const lastEvent = make('output', { className: 'workbench-note' }, 'No event yet');
    for (const name of ['mapZoom', 'mapPan', 'mapClick', 'mapPinSelect']) {
      map.addEventListener(name, (event) => {
        const { pinId = null, center } = (event instanceof CustomEvent && event.detail) || {};
        // An event without a center selects the pin it names, or passes null if it names none.
        if (!center) map.selectPin(pinId);
        // `??` skips just null and undefined, so a pin with the id 0 is still written.
        lastEvent.replaceChildren(`${name} ${pinId ?? JSON.stringify(center) ?? ''}`);
      });
    }
    const actions = actionsWithLog({
      'Add accounts': () => map.addDataset(accounts),
      'Add contacts': () => map.addDataset(contacts),
      'Add 1,000 leads': () => map.addDataset(leads),
      'Remove one': () => map.removeMarkersByKey([0], 'Account'),
      'Remove all': () => map.removeMarkers(),
      'Show or hide your location': () =>
        void Object.assign(map, { currentLocation: map.currentLocation ? null : cork }),
      Bounds: () => map.getBounds(),
    });
    host.append(map, lastEvent, actions);
    return undefined;
  },
};
