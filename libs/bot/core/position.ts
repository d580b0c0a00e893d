import type { Geolocation } from 'platform';
import { coreError } from './errors.ts';
import type { ChatLocation } from './messages.ts';

const longestSearch = 5_000;

const isWithin = (value: unknown, limit: number) => typeof value === 'number' && Math.abs(value) <= limit;

/** Whether these are places on earth. */
export const isPlace = ({ latitude, longitude }: ChatLocation): boolean =>
  isWithin(latitude, 90) && isWithin(longitude, 180);

/** The codes with which a phone says why it doesn't know where it is. */
const reasons = new Map<unknown, 'LocationNotAvailable' | 'LocationTimeout'>([
  [2, 'LocationNotAvailable'],
  [3, 'LocationTimeout'],
]);

/** Rejects with "LocationNoAPI" when the user refuses. */
export async function findPosition(geolocation: Geolocation): Promise<ChatLocation> {
  try {
    const { coords } = await geolocation.currentPosition({ enableHighAccuracy: true, timeout: longestSearch });
    return { latitude: coords.latitude, longitude: coords.longitude };
  } catch (error) {
    const code = error instanceof Error ? error.cause : undefined;
    throw coreError(reasons.get(code) ?? 'LocationNoAPI', error);
  }
}
