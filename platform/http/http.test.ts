/*
 * Tests the parts that need no browser: mapping addresses to the gateway, parsing long numbers,
 * the shared cases against a real local server, and the timeouts. The timeout test replaces both
 * the network and the timers, so pauses of minutes pass at once, while the shared cases run in
 * real time.
 */
import { createServer } from 'node:http';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { SimulatedPhone } from '../simulated/index.ts';
import { throughGateway } from './browser.ts';
import { parseExactly } from './exactJson.ts';
import { answerHttpCase, httpCases } from './http.cases.ts';
import { type Send, transfer } from './transfer.ts';

// The path is resolved before the gateway is put in front, so `/../../admin` becomes `/admin` and
// stays below `/gateway/crm.test`. Plain HTTP and invalid URLs are not forwarded.
it.each([
  ['orders?limit=5', 'https://app.test/orders?limit=5'],
  ['https://app.test/orders', 'https://app.test/orders'],
  ['https://crm.test/rest/a%20b?q=a%2Fb#top', 'https://app.test/gateway/crm.test/rest/a%20b?q=a%2Fb'],
  ['https://crm.test:8443/rest', 'https://app.test/gateway/crm.test:8443/rest'],
  ['https://crm.test/../../admin', 'https://app.test/gateway/crm.test/admin'],
  ['http://crm.test/rest', 'http://crm.test/rest'],
  ['https://', 'https://'],
])('requests %s as %s, through the gateway if it is an HTTPS URL of another host', (url, calledUrl) => {
  expect(throughGateway(url, 'https://app.test/index.html', '/gateway/')).toBe(calledUrl);
});

it('returns numbers that are too large for JavaScript as exact texts', () => {
  // `9007199254740991` is the largest safe integer and stays a number. Digits within a text or
  // behind a decimal point are left alone, however many there are.
  const document = String.raw`{"id":300100000000000123,"no":[9007199254740991,-300100000000000124],"share":0.12345678901234568,
    "text":"say \"300100000000000123\", 12345678901234567890","rate":1e20}`;
  expect(parseExactly(document)).toEqual({
    id: '300100000000000123',
    no: [9007199254740991, '-300100000000000124'],
    share: 0.12345678901234568,
    text: 'say "300100000000000123", 12345678901234567890',
    rate: 1e20,
  });
});

describe('requests', () => {
  const server = createServer((request, response) => void answerHttpCase(request, response));
  let address: string;

  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const bound = server.address();
    address = `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}`;
  });

  afterAll(() => {
    // `/silent` leaves responses open, and `close` alone would wait for their connections.
    server.closeAllConnections();
    server.close();
  });

  it.each(httpCases)('the HTTP client of the simulated phone $title', async ({ act, result }) => {
    expect(await act((await new SimulatedPhone().start()).http, address)).toEqual(result);
  });

  it('reject with "no-answer" if no server is listening', async () => {
    await expect(transfer({ url: 'http://127.0.0.1:1' })).rejects.toMatchObject({
      name: 'HttpError',
      code: 'no-answer',
    });
  });
});

// Pauses are in seconds, against limits of 60 until the response begins and 300 without progress.
// Sending for 50 + 50 + 50 passes because each part restarts the shorter limit, while a pause of
// 70 exceeds it. Once the response has begun, only the longer one counts: 290 three times passes,
// 310 doesn't.
it.each([
  ['is sent slowly', [50, 50, 50], [], 'answered'],
  ['stalls while it is sent', [50, 70], [], 'timeout'],
  ['is answered slowly', [], [290, 290, 290], 'answered'],
  ['gets only half of its response', [], [290, 310], 'timeout'],
])('a request that %s times out only if no data is transferred', async (_, uploadPauses, downloadPauses, result) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const wait = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));
  const send: Send = async (_url, { signal }, onProgress) => {
    for (const seconds of uploadPauses) {
      await wait(seconds);
      signal?.throwIfAborted();
      onProgress();
    }
    const body = new ReadableStream({
      async start(controller) {
        for (const seconds of downloadPauses) {
          await wait(seconds);
          if (signal?.aborted) return controller.error(signal.reason);
          controller.enqueue(new Uint8Array(1));
        }
        controller.close();
      },
    });
    return new Response(body);
  };
  const request = { url: 'https://crm.test', responseTimeout: 60_000, timeout: 300_000 };
  // Handlers are attached before the timers run, so a rejection meanwhile doesn't go unhandled.
  const outcome = transfer(request, send).then(
    () => 'answered',
    ({ code }) => code,
  );
  await vi.runAllTimersAsync();
  expect(await outcome).toBe(result);
});
