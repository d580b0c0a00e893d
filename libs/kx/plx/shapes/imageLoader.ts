export interface LoadedImage {
  readonly url: string;
  /** Its natural size. Missing where the picture could not be loaded. */
  readonly width?: number;
  readonly height?: number;
}

type Listener = (image: LoadedImage) => void;

const loaded = new Map<string, LoadedImage>();
const waiting = new Map<string, Set<Listener>>();

function finish(image: LoadedImage): void {
  const listeners = waiting.get(image.url) ?? [];
  waiting.delete(image.url);
  for (const listener of listeners) listener(image);
}

function startLoading(url: string): Set<Listener> {
  const listeners = new Set<Listener>();
  waiting.set(url, listeners);
  const image = new Image();
  image.addEventListener('load', () => {
    const entry = { url, width: image.width, height: image.height };
    loaded.set(url, entry);
    finish(entry);
  });
  // Not remembered: it may be there once the network is back.
  image.addEventListener('error', () => finish({ url }));
  image.src = url;
  return listeners;
}

/** Returns what is known already, and tells the listener at once; else it is told when loading has ended, well or not. */
function loadImage(url: string, listener?: Listener): LoadedImage | undefined {
  const known = loaded.get(url);
  if (known) {
    listener?.(known);
    return known;
  }
  const listeners = waiting.get(url) ?? startLoading(url);
  if (listener) listeners.add(listener);
  return undefined;
}

/** Finds out how large pictures are. The page loads each of them once. */
export const ImageLoader = { loadImage } as const;
