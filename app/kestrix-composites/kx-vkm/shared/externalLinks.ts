import { device, log, Runtime } from 'vkcore';
import { MAP_SEARCH_END_POINT } from '../../../vocabulary/endPoints.ts';
import { URL_REGEX } from '../../../vocabulary/patterns.ts';

/** The address to open for a value that may be a link. Undefined for schemes that could run or read something. */
export function toWebLink(value: unknown): string | undefined {
  const text = typeof value === 'string' ? value.trim() : '';
  if (/^(https?|vkm):\/\/\S/i.test(text)) return text;
  return URL_REGEX.test(text.toLowerCase()) ? `https://${text}` : undefined;
}

/** What leads to the system's map app. Of browsers, only those on Apple's devices are sure to know one. */
function findMapApp(): string | undefined {
  if (device.isAndroid()) return 'geo:0,0?q=';
  const { model } = device.getPlatformBridge().device;
  return device.isIOS() || /^(iPhone|iPad|iPod|Macintosh)/.test(model) ? 'maps:?q=' : undefined;
}

export function toMapLink(address: string): string {
  const line = address.replace(/\s*\n\s*/g, ' ');
  const app = findMapApp();
  if (!app) return MAP_SEARCH_END_POINT + encodeURIComponent(line);
  // Only what would cut the query short or change it is escaped: map apps take the rest as it is.
  return app + line.replace(/[%#&+]/g, encodeURIComponent);
}

async function handOver(url: string): Promise<void> {
  try {
    await Runtime.current.platform.links.openExternal(url);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('A link could not be opened: ', error);
  }
}

/** Does nothing for a value that is no web link. */
export function openWebLink(value: unknown): void {
  const link = toWebLink(value);
  if (link) void handOver(link);
}

export function openMap(address: string): void {
  void handOver(toMapLink(address));
}
