export interface LoadedImage {
  readonly url: string;
  /** Natural size. Undefined if the image couldn't be loaded. */
  readonly width?: number;
  readonly height?: number;
}

type Listener = (image: LoadedImage) => void;

const loaded = new Map<string, LoadedImage>();
const waitingListeners = new Map<string, Set<Listener>>();

function finish(image: LoadedImage): void {
  const listeners = waitingListeners.get(image.url) ?? [];
  waitingListeners.delete(image.url);
  for (const listener of listeners) listener(image);
}

function startLoading(url: string): Set<Listener> {
  const listeners = new Set<Listener>();
  waitingListeners.set(url, listeners);
  const image = new Image();
  image.addEventListener('load', () => {
    const entry = { url, width: image.width, height: image.height };
    loaded.set(url, entry);
    finish(entry);
  });
  // Failures aren't cached: the image may load once the network is back.
  image.addEventListener('error', () => finish({ url }));
  image.src = url;
  return listeners;
}

/**
 * Returns the image if it's already loaded, and calls the listener immediately. Otherwise, the listener is called when
 * loading has succeeded or failed.
 */
function loadImage(url: string, listener?: Listener): LoadedImage | undefined {
  const cached = loaded.get(url);
  if (cached) {
    listener?.(cached);
    return cached;
  }
  const listeners = waitingListeners.get(url) ?? startLoading(url);
  if (listener) listeners.add(listener);
  return undefined;
}

/** Finds out the size of images. Each image is loaded only once. */
export const ImageLoader = { loadImage } as const;
