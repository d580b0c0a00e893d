/*
 * Answers GET and HEAD requests from a folder of built files, and leaves the response untouched
 * when it returns false, so that the caller can still answer. A request path is decoded, resolved
 * to a file or a folder's index.html, and given an ETag, which decides between 304, a compressed
 * body from memory and a stream from disk. Compressed bodies stay cached per file until its ETag
 * changes.
 */
import { createReadStream, type Stats } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { compressedHeaders, shouldCompress } from './compression.ts';
import { contentPolicyOf, siteHeaders } from './contentPolicy.ts';
import { includesTag } from './etags.ts';
import { decode, leadsUpwards } from './paths.ts';

/**
 * Keys are lower-case because the extension is converted before the lookup. Extensions not listed
 * here are sent as "application/octet-stream".
 */
const types: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** The build names these files after their content, so they never change. */
const hashedName = /^\/assets\/[^/]+-[\w-]{8}\.\w+$/;

/**
 * Folders count as missing too, which makes serve() go on to their index.html. Errors other than
 * the three below, such as denied access, reach the caller.
 */
async function statFile(name: string): Promise<Stats | undefined> {
  try {
    const stats = await stat(name);
    return stats.isFile() ? stats : undefined;
  } catch (error) {
    const code = error instanceof Error && 'code' in error ? error.code : undefined;
    if (code === 'ENOENT' || code === 'ENOTDIR' || code === 'ENAMETOOLONG') return undefined;
    throw error;
  }
}

const compress = promisify(gzip);

/** Serves the app's built files. */
export class Site {
  readonly #folder: string;
  /** Compressed files by name, with the ETag of the original. Simultaneous callers share the work. */
  readonly #compressed = new Map<string, { readonly etag: string; readonly content: Promise<Uint8Array> }>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Sends the file at this path, or a folder's index.html. Returns false if there is none. */
  async serve({ method, headers }: IncomingMessage, response: ServerResponse, path: string): Promise<boolean> {
    const decoded = decode(path);
    if ((method !== 'GET' && method !== 'HEAD') || decoded === undefined || leadsUpwards(path)) return false;
    let name = join(this.#folder, decoded);
    let stats = await statFile(name);
    if (!stats) {
      // For "/dev", the first lookup finds a folder, and this one finds "dev/index.html".
      name = join(name, 'index.html');
      stats = await statFile(name);
    }
    if (!stats) return false;

    // Built from size and modification time, so the file needn't be read: 5000 bytes give "3uw"
    // before the hyphen.
    const etag = `"${stats.size.toString(36)}-${Math.trunc(stats.mtimeMs).toString(36)}"`;
    const commonHeaders = {
      ...siteHeaders,
      'content-security-policy': contentPolicyOf(path),
      etag,
      'cache-control': hashedName.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
    };
    if (includesTag(headers['if-none-match'] ?? '', etag)) {
      response.writeHead(304, commonHeaders).end();
      return true;
    }
    // Uses the resolved name, because a path such as "/dev" has no extension.
    const type = types[extname(name).toLowerCase()] ?? 'application/octet-stream';
    if (method === 'GET' && shouldCompress(headers, type, stats.size)) {
      // Awaited before any header is written, so a failed read rejects while the response is still
      // unsent.
      const content = await this.#compress(name, etag);
      const contentHeaders = { ...compressedHeaders, 'content-type': type, 'content-length': content.length };
      response.writeHead(200, { ...commonHeaders, ...contentHeaders }).end(content);
      return true;
    }
    response.writeHead(200, { ...commonHeaders, 'content-type': type, 'content-length': stats.size });
    // HEAD is never compressed here, so it reports the size of the original file.
    if (method === 'HEAD') response.end();
    else await pipeline(createReadStream(name), response);
    return true;
  }

  /**
   * Nothing is awaited between looking up and storing the entry, so a second caller already finds
   * the pending promise.
   */
  #compress(name: string, etag: string): Promise<Uint8Array> {
    const cached = this.#compressed.get(name);
    if (cached?.etag === etag) return cached.content;
    const content = readFile(name).then(compress);
    // Replaces the entry of an older version, so there is at most one per file.
    this.#compressed.set(name, { etag, content });
    // Lets the next caller try again.
    content.catch(() => this.#compressed.delete(name));
    // This is the original promise, so callers still see a failure that the handler above has
    // caught.
    return content;
  }
}
