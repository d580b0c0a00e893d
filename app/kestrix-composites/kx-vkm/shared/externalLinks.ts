import { device, log, Runtime } from 'vkcore';
import { MAP_SEARCH_END_POINT } from '../../../vocabulary/endPoints.ts';
import { URL_REGEX } from '../../../vocabulary/patterns.ts';

/**
 * Returns the URL to open if the value is a link. Undefined for other values, such as URLs that could run code or read
 * files.
 */
export function toWebLink(value: unknown): string | undefined {
  const text = typeof value === 'string' ? value.trim() : '';
  if (/^(https?|vkm):\/\/\S/i.test(text)) return text;
  return URL_REGEX.test(text.toLowerCase()) ? `https://${text}` : undefined;
}

/**
 * Returns how URLs for the system's map app begin. Undefined in browsers that aren't on Apple devices, which may have
 * no map app.
 */
function findMapUrlPrefix(): string | undefined {
  if (device.isAndroid()) return 'geo:0,0?q=';
  const { model } = device.getPlatformBridge().device;
  return device.isIOS() || /^(iPhone|iPad|iPod|Macintosh)/.test(model) ? 'maps:?q=' : undefined;
}

export function toMapLink(address: string): string {
  const line = address.replace(/\s*\n\s*/g, ' ');
  const mapUrlPrefix = findMapUrlPrefix();
  if (!mapUrlPrefix) return MAP_SEARCH_END_POINT + encodeURIComponent(line);
  // Escapes only characters that would cut off or change the query. Map apps accept all others unescaped.
  return mapUrlPrefix + line.replace(/[%#&+]/g, encodeURIComponent);
}

async function openExternally(url: string): Promise<void> {
  try {
    await Runtime.current.platform.links.openExternal(url);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to open a link: ', error);
  }
}

/** Does nothing if the value isn't a web link. */
export function openWebLink(value: unknown): void {
  const link = toWebLink(value);
  if (link) void openExternally(link);
}

export function openMap(address: string): void {
  void openExternally(toMapLink(address));
}
