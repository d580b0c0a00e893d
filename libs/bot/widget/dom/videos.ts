import type { VideoHub } from '../../sdk/settings.ts';
import { linkAddress } from './addresses.ts';

const urlOf = (address: string) => {
  const link = linkAddress(address);
  return link ? new URL(link) : undefined;
};

/** Returns the id of the video that a YouTube link leads to. */
export function getYouTubeID(address: string): string | undefined {
  const url = urlOf(address);
  const host = url?.host.replace(/^(www|m)\./, '');
  const id = host === 'youtube.com' && url?.pathname === '/watch' ? url.searchParams.get('v') : undefined;
  return (host === 'youtu.be' ? url?.pathname.slice(1) : id)?.match(/^[\w-]+/)?.[0];
}

/** Returns the id of the video that a link to the configured video site leads to. */
export function getVideoHubID(address: string, hub: VideoHub | undefined): string | undefined {
  const url = urlOf(address);
  if (!hub || url?.host !== hub.host || !url.pathname.startsWith('/media/')) return undefined;
  return /\/(\w+)[^/]*$/.exec(url.pathname)?.[1];
}

/** Returns the address of the page that plays a linked video. */
export function getPlayerAddress(address: string, hub: VideoHub | undefined): string | undefined {
  const youTubeID = getYouTubeID(address);
  if (youTubeID) return `https://www.youtube.com/embed/${youTubeID}`;
  const hubID = getVideoHubID(address, hub);
  if (!hub || !hubID) return undefined;
  const player = new URL(hub.player);
  player.searchParams.set('entry_id', hubID);
  return player.href;
}
