/*
 * Turns typed text into address suggestions, and a chosen suggestion into a point on the map. Both
 * lookups append the encoded text to an endpoint and go through `load`, which throws on failure.
 * An answer of an unexpected shape isn't a failure: it gives an empty list or undefined.
 */
import { Runtime } from 'vkcore';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { isValues, type Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

/** An address as the service returns it. The app only uses its text. */
export interface AddressEntry extends Values {
  readonly fullAddress: string;
}

export const isAddressEntry = (entry: unknown): entry is AddressEntry =>
  isValues(entry) && typeof entry.fullAddress === 'string';

const requestTimeout = 15_000;

/** Throws errors that don't contain the URL, since it includes the access key. */
async function load(url: string, signal?: AbortSignal): Promise<unknown> {
  const request = { url, timeout: requestTimeout, ...(signal && { signal }) };
  // A rejected request becomes undefined, so it ends in the same error as a bad status, with "no
  // connection" in place of the number.
  const response = await Runtime.current.platform.http.request(request).catch(() => undefined);
  if (response?.status !== 200)
    throw new Error(`The request to the geocoder failed (${response?.status ?? 'no connection'})`);
  return response.data;
}

export async function searchAddresses(text: string, signal: AbortSignal): Promise<readonly AddressEntry[]> {
  const answer = await load(Constants.PINDREL_SEARCH_END_POINT + encodeURIComponent(text), signal);
  const addresses = isValues(answer) ? answer.addresses : undefined;
  return Array.isArray(addresses) ? addresses.filter(isAddressEntry) : [];
}

/** Returns undefined if the address can't be found. */
export async function geocode({ fullAddress }: AddressEntry): Promise<MapPoint | undefined> {
  const candidates = await load(Constants.PINDREL_GEOCODE_END_POINT + encodeURIComponent(fullAddress));
  const first: unknown = Array.isArray(candidates) ? candidates[0] : undefined;
  if (!isValues(first)) return undefined;
  // The service's x is the longitude and y the latitude. The type check below accepts 0, which a
  // truthiness check would drop.
  const { x: longitude, y: latitude } = first;
  return typeof latitude === 'number' && typeof longitude === 'number' ? { latitude, longitude } : undefined;
}
