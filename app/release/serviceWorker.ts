// Caches the files of a release, so that the app starts without a network. The worker is built separately and imports
// nothing.
//
// A new worker takes over as soon as it has cached its files, but open pages continue with the files of their own
// release. Those have a hash in their names, and are deleted when no page can need them anymore. The new release is
// used from the next start on.

interface LastingEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface FetchEvent extends LastingEvent {
  readonly request: Request;
  respondWith(response: Promise<Response>): void;
}

/** TypeScript's types for service workers conflict with those for pages, so these are declared by hand. */
declare const worker: {
  readonly registration: ServiceWorkerRegistration;
  readonly clients: { claim(): Promise<void>; matchAll(): Promise<readonly unknown[]> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: LastingEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void;
};

/** Inserted by the build. `files` contains the digest of each file, by path. */
declare const release: { readonly version: string; readonly files: Readonly<Record<string, string>> };

const prefix = 'release-';
const cacheName = prefix + release.version;

/**
 * Number of parallel downloads. Browsers open about six connections to a server, and most of them must stay free for
 * the user's requests.
 */
const parallelDownloads = 2;

/**
 * Caches all files of the release. The worker doesn't answer requests until all files are cached. Files from an
 * interrupted attempt are kept. The digests reject files of a newer release that is deployed in the meantime.
 */
async function cacheFiles(): Promise<void> {
  const cache = await caches.open(cacheName);
  const cachedPaths = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
  const missingFiles = Object.entries(release.files).filter(([path]) => !cachedPaths.has(path));
  const cacheNextFiles = async () => {
    for (let file = missingFiles.pop(); file; file = missingFiles.pop()) {
      const [path, integrity] = file;
      // Names below "/assets/" contain a hash. Other files may be outdated in the browser's HTTP cache.
      const caching = path.startsWith('/assets/') ? 'default' : 'no-cache';
      const add = (mode: RequestCache) => cache.add(new Request(path, { integrity, priority: 'low', cache: mode }));
      // The HTTP cache may contain a truncated file, and would return it for as long as a year.
      await add(caching).catch(() => add('reload'));
    }
  };
  await Promise.all(Array.from({ length: parallelDownloads }, cacheNextFiles));
  await worker.skipWaiting();
}

/**
 * Deletes the files of other releases if no page needs them. Call this when a page starts to load. While a page is
 * reloading, it still counts as open.
 */
async function deleteOtherReleases({ cache }: Request): Promise<void> {
  const otherPages = (await worker.clients.matchAll()).length - (cache === 'no-cache' || cache === 'reload' ? 1 : 0);
  const others = (await caches.keys()).filter((name) => name.startsWith(prefix) && name !== cacheName);
  const { installing, waiting } = worker.registration;
  if (otherPages <= 0 && !installing && !waiting) await Promise.all(others.map((name) => caches.delete(name)));
}

async function answerFromCache(request: Request, cached: Promise<Response | undefined>): Promise<Response> {
  return (await cached) ?? fetch(request);
}

/** Caches each flag when it's first shown, for all releases. There are too many to download in advance. */
async function answerWithFlag(request: Request): Promise<Response> {
  const cache = await caches.open('flags');
  const cached = await cache.match(request);
  if (cached) return cached;
  const flag = await fetch(request);
  if (flag.ok) await cache.put(request, flag.clone());
  return flag;
}

worker.addEventListener('install', (event) => event.waitUntil(cacheFiles()));
// Lets the page that installed the first release load its screens from the cache too.
worker.addEventListener('activate', (event) => event.waitUntil(worker.clients.claim()));
worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname: path } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin) return;
  if (path === '/') event.waitUntil(deleteOtherReleases(request));
  if (path.startsWith('/images/countries/')) event.respondWith(answerWithFlag(request));
  else if (path.startsWith('/assets/')) event.respondWith(answerFromCache(request, caches.match(path)));
  else if (Object.hasOwn(release.files, path))
    event.respondWith(answerFromCache(request, caches.match(path, { cacheName })));
});
