/*
 * Tests the decorators that turn failed responses into errors, log the course of calls, and add
 * codes to errors. They are applied to the methods of a small class whose arguments decide whether
 * a call succeeds. Spies on the logger show what each decorator writes, so the tests cover both
 * the outcome for the caller and the log.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useCore } from '../definition/server.testing.ts';
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { AsyncDecoratedError, DecoratedError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { AsyncErrorCodeDecorator, ErrorCodeDecorator } from './errorCodeDecorator.ts';
import { MetricsLogger } from './metricsLogger.ts';
import { RestResponseCheck } from './restResponseCheck.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

useCore();
let logger: VKCoreLogger;

beforeEach(() => {
  // Fetched again for each test, as the spies have to sit on the logger that the decorators use.
  // `spyOn` still runs the real methods.
  logger = VKCoreLogger.getLogger();
  vi.spyOn(logger, 'trace');
  vi.spyOn(logger, 'error');
});

const errorCode = VKCoreErrorCode.BOOTSTRAP_ERROR;

class Service {
  @RestResponseCheck
  async request(outcome: RestResponse | Error): Promise<RestResponse> {
    // Stands for a request that got no response at all, unlike a response with a failure status.
    if (outcome instanceof Error) throw outcome;
    return outcome;
  }

  @MetricsLogger({ logArgs: true, logResult: true })
  async find(key: string): Promise<string> {
    if (!key) throw new Error('No key');
    return `value of ${key}`;
  }

  @ErrorCodeDecorator({ errorCode })
  throwError(): void {
    throw new Error('Broken');
  }

  /**
   * The same decorator as on `throwError`, but here the error arrives as a rejected promise, which
   * a plain try and catch around the call would miss.
   */
  @ErrorCodeDecorator({ errorCode })
  async reject(): Promise<void> {
    throw new Error('Broken');
  }

  @AsyncErrorCodeDecorator({ errorCode })
  async rejectAsync(): Promise<void> {
    throw new Error('Broken');
  }
}

// Covers codes built from the status, as 403 gives 'VK-403', a status that gets the general
// network code, and one with a constant of its own.
test.each([
  [403, 'VK-403'],
  [406, VKCoreErrorCode.NETWORK_UNKOWN_ERROR],
  [412, 'VK-412'],
  [418, VKCoreErrorCode.IM_A_TEAPOT],
])(
  'a response with status %i becomes an error that has the code %s and contains the response',
  async (status, code) => {
    const response = new RestResponse(false, status, 'Refused');
    const error = await new Service().request(response).catch((caught: unknown) => caught);
    expect(error).toBeInstanceOf(RestError);
    expect(error).toMatchObject({ errorCode: code, message: 'Refused', restResponse: response });
    // The logged error is the one the caller receives, and it is logged once.
    expect(logger.error).toHaveBeenCalledExactlyOnceWith(error);
  },
);

test('a request without a response rejects with the cause, and a successful one returns its response', async () => {
  const cause = new Error('The line is dead');
  await expect(new Service().request(cause)).rejects.toMatchObject({
    errorCode: VKCoreErrorCode.NETWORK_UNKOWN_ERROR,
    message: 'The line is dead',
    child: cause,
    restResponse: undefined,
  });
  const response = new RestResponse(true, 200, 'OK');
  expect(await new Service().request(response)).toBe(response);
});

test('logs the duration of calls only at trace level, and no completion of failed calls', async () => {
  const service = new Service();
  expect(await service.find('a')).toBe('value of a');
  // The spy would notice a call even if the logger then dropped the line, so this shows that the
  // decorator checks the level itself.
  expect(logger.trace).not.toHaveBeenCalled();

  logger.setLogLevel('trace');
  expect(await service.find('a')).toBe('value of a');
  // Replaces what differs between runs with '#'. The 36-character IDs come first in the pattern;
  // otherwise their digits would be replaced piece by piece.
  const lines = vi.mocked(logger.trace).mock.calls.map((values) => values.join('|').replace(/[\da-f-]{36}|\d+/g, '#'));
  expect(lines).toEqual([
    'find() [#] invoked at #',
    'find() called with below params.|a|find() end of params. ',
    'find [#] result |value of a',
    'find() [#] completed at #. took (#) ms.',
  ]);

  // Forgets the four lines of the successful call. The two lines counted below are those written
  // before the method runs: the invocation and the parameters.
  vi.mocked(logger.trace).mockClear();
  await expect(service.find('')).rejects.toThrow('No key');
  expect(logger.trace).toHaveBeenCalledTimes(2);
});

test('decorated methods add a code to their errors, and keep the cause', async () => {
  const service = new Service();
  const coded = { errorCode, message: 'Broken', child: new Error('Broken') };
  expect(() => service.throwError()).toThrow(expect.objectContaining(coded));
  expect(() => service.throwError()).toThrow(DecoratedError);
  // The error thrown synchronously isn't logged by its decorator, whereas the two rejections that
  // follow bring the count to two.
  expect(logger.error).not.toHaveBeenCalled();
  await expect(service.reject()).rejects.toMatchObject(coded);
  await expect(service.rejectAsync()).rejects.toBeInstanceOf(AsyncDecoratedError);
  expect(logger.error).toHaveBeenCalledTimes(2);
});
