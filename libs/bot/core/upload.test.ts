/*
 * Uploads files through a simulated phone that records the requests and returns a chosen answer.
 * The tests cover size limits, the mapping of failures to error names, and the headers sent with
 * and without a token. Comparing the recorded requests also shows which failures happen before
 * anything is sent.
 */
import type { HttpRequest, HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { AuthTokenService } from './token.ts';
import { AttachmentUploadService, type UploadSecurity } from './upload.ts';

const mebibyte = 1024 * 1024;
const uploadedFile = { type: 'image/png', url: 'https://assistant.test/files/1' };

/**
 * The phone keeps adding to the returned `requests`, so a test can read the array after its
 * uploads. `answer` runs once per request.
 */
async function start(answer: () => Partial<HttpResponse> = () => ({ data: uploadedFile }), security?: UploadSecurity) {
  const phone = new SimulatedPhone();
  const requests: HttpRequest[] = [];
  phone.http.answer((request) => {
    requests.push(request);
    return answer();
  });
  const service = new AttachmentUploadService(await phone.start(), security);
  service.setAddress({ URI: 'assistant.test', channelId: 'c1', userId: 'ann', isTLS: true });
  return { phone, requests, service };
}

it('uploads files of up to 25 MiB, and rejects others without a request', async () => {
  const { requests, service } = await start();
  // Exactly 25 MiB is still accepted. The "x" added to this file below makes it one byte too
  // large.
  const largestFile = new File([new Uint8Array(25 * mebibyte)], 'Übersicht 1/2#.png');
  expect(await service.upload(largestFile)).toEqual(uploadedFile);
  await expect(service.upload(new File([largestFile, 'x'], 'a'))).rejects.toThrow('UploadMaxSize');
  await expect(service.upload(new File([], 'a'))).rejects.toThrow('UploadZeroSize');
  expect(requests).toMatchObject([
    {
      method: 'POST',
      url: 'https://assistant.test/chat/v1/attachments?channelId=c1&userId=ann',
      headers: { 'x-yelt-meta-file-size': `${25 * mebibyte}` },
    },
  ]);
  // The name is encoded with `encodeURI`, which escapes "Ü" and the space but leaves "/" and "#"
  // as they are.
  const sent = requests[0]?.data instanceof FormData ? requests[0].data.get('attachment') : undefined;
  expect(sent).toMatchObject({ name: '%C3%9Cbersicht%201/2#.png', size: 25 * mebibyte });
  expect(requests[0]?.headers).not.toHaveProperty('Authorization');
});

// The last row has a successful status, but its body isn't a description of an uploaded file, so
// it counts as a failure too.
it.each([
  [{ status: 413 }, 'UploadMaxSize'],
  [{ status: 415 }, 'UploadBadFile'],
  [{ status: 500 }, 'UploadNetworkFail'],
  [{ status: 200, data: '<html>Sign in</html>' }, 'UploadNetworkFail'],
])('rejects with a specific error for the response %j', async (answer, error) => {
  const { service } = await start(() => answer);
  await expect(service.upload(new File(['x'], 'a'))).rejects.toThrow(error);
});

it('rejects while offline, and when the upload is canceled', async () => {
  const { phone, service } = await start();
  // The signal is already aborted when the upload starts. Cancellation and being offline surface
  // as the same error.
  await expect(service.upload(new File(['x'], 'a'), { signal: AbortSignal.abort() })).rejects.toThrow(
    'UploadNetworkFail',
  );
  phone.network.goOffline();
  await expect(service.upload(new File(['x'], 'a'))).rejects.toThrow('UploadNetworkFail');
});

it('authenticates if the server requires it, and requests protection for the file', async () => {
  const authService = new AuthTokenService();
  // Only the middle part carries data: the claims, as Base64 of JSON. An `exp` of 1e10 seconds
  // after 1970 lies in the year 2286, so the token doesn't expire during the test.
  const token = `a.${btoa(JSON.stringify({ iat: 0, exp: 1e10, channelId: 'c1', userId: 'ann' }))}.b`;
  authService.setFetch(() => token);
  const { requests, service } = await start(undefined, { authService, isProtected: true });
  await service.upload(new File(['x'], 'a'));
  expect(requests[0]?.headers).toEqual({
    Authorization: `Bearer ${token}`,
    'x-yelt-meta-file-size': '1',
    'x-yelt-meta-file-isProtected': 'True',
    'x-yelt-meta-file-authType': 'ChannelClientAuth',
  });
  // The upload now fails while getting its token, before a request is made, so the count below
  // stays at one.
  authService.setFetch(() => '');
  await expect(service.upload(new File(['x'], 'a'))).rejects.toThrow('AuthNoToken');
  expect(requests).toHaveLength(1);
});
