// Keeps the files of a release, as the package of a phone's app does. It is built by itself and imports nothing.
//
// A new worker answers as soon as it has its files, but a page that is open goes on with those of its own release: their
// names tell their content, and they stay until nobody can need them. So a new release begins with the next start.

interface LastingEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface FetchEvent extends LastingEvent {
  readonly request: Request;
  respondWith(response: Promise<Response>): void;
}

/** The types of service workers cannot stand in one program with those of pages. */
declare const worker: {
  readonly registration: ServiceWorkerRegistration;
  readonly clients: { claim(): Promise<void>; matchAll(): Promise<readonly unknown[]> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: LastingEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void;
};

/** Written by the build: the digest of each file by its path. */
declare const release: { readonly version: string; readonly files: Readonly<Record<string, string>> };

const prefix = 'release-';
const cacheName = prefix + release.version;

/** Browsers have some six lines to a server, and the user needs theirs while hundreds of files come. */
const linesAtOnce = 2;

/**
 * Until all are there, this worker answers nobody. Those that an interrupted attempt has brought stay. The digests keep out
 * files of a release that reaches the server meanwhile.
 */
async function keepFiles(): Promise<void> {
  const cache = await caches.open(cacheName);
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
  const missing = Object.entries(release.files).filter(([path]) => !kept.has(path));
  const keepNext = async () => {
    for (let file = missing.pop(); file; file = missing.pop()) {
      const [path, integrity] = file;
      // Names below "/assets/" tell their content. Others may lie in the browser's own cache as they were before.
      const caching = path.startsWith('/assets/') ? 'default' : 'no-cache';
      await cache.add(new Request(path, { integrity, priority: 'low', cache: caching }));
    }
  };
  await Promise.all(Array.from({ length: linesAtOnce }, keepNext));
  await worker.skipWaiting();
}

/** To be called while a page begins to load. One that is loaded again still counts as open then. */
async function forgetOtherReleases({ cache }: Request): Promise<void> {
  const otherPages = (await worker.clients.matchAll()).length - (cache === 'no-cache' || cache === 'reload' ? 1 : 0);
  const others = (await caches.keys()).filter((name) => name.startsWith(prefix) && name !== cacheName);
  const { installing, waiting } = worker.registration;
  if (otherPages <= 0 && !installing && !waiting) await Promise.all(others.map((name) => caches.delete(name)));
}

async function answer(request: Request, kept: Promise<Response | undefined>): Promise<Response> {
  return (await kept) ?? fetch(request);
}

/** There are too many flags to fetch them ahead. Each is kept once it was shown, whatever the release. */
async function answerWithFlag(request: Request): Promise<Response> {
  const cache = await caches.open('flags');
  const kept = await cache.match(request);
  if (kept) return kept;
  const flag = await fetch(request);
  if (flag.ok) await cache.put(request, flag.clone());
  return flag;
}

worker.addEventListener('install', (event) => event.waitUntil(keepFiles()));
// The page that installed the first release loads its screens from it, too.
worker.addEventListener('activate', (event) => event.waitUntil(worker.clients.claim()));
worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname: path } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin) return;
  if (path === '/') event.waitUntil(forgetOtherReleases(request));
  if (path.startsWith('/images/countries/')) event.respondWith(answerWithFlag(request));
  else if (path.startsWith('/assets/')) event.respondWith(answer(request, caches.match(path)));
  else if (Object.hasOwn(release.files, path)) event.respondWith(answer(request, caches.match(path, { cacheName })));
});
