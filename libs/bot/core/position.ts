import type { Geolocation } from 'platform';
import { coreError } from './errors.ts';
import type { ChatLocation } from './messages.ts';

const locationTimeout = 5_000;

const isWithin = (value: unknown, limit: number) => typeof value === 'number' && Math.abs(value) <= limit;

/** Whether latitude and longitude are in their valid ranges. */
export const hasValidCoordinates = ({ latitude, longitude }: ChatLocation): boolean =>
  isWithin(latitude, 90) && isWithin(longitude, 180);

/** Errors by the code of the phone's location service. */
const reasons = new Map<unknown, 'LocationNotAvailable' | 'LocationTimeout'>([
  [2, 'LocationNotAvailable'],
  [3, 'LocationTimeout'],
]);

/** Rejects with "LocationNoAPI" if the user denies access. */
export async function findPosition(geolocation: Geolocation): Promise<ChatLocation> {
  try {
    const { coords } = await geolocation.currentPosition({ enableHighAccuracy: true, timeout: locationTimeout });
    return { latitude: coords.latitude, longitude: coords.longitude };
  } catch (error) {
    const code = error instanceof Error ? error.cause : undefined;
    throw coreError(reasons.get(code) ?? 'LocationNoAPI', error);
  }
}
