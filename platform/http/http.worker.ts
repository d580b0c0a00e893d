import { HttpError, type HttpRequest, type HttpResponse } from './index.ts';
import { mayBeRepeated } from './repeatedRequests.ts';
import { addressOf, transfer } from './transfer.ts';

/**
 * The page's message, sent together with a port for the response. Any message from the page through this port aborts
 * the request.
 */
export interface HttpWorkerRequest {
  readonly request: Omit<HttpRequest, 'signal'>;
  /** Replaces a form in the request's data, since forms can't be sent between threads. */
  readonly form?: readonly (readonly [string, FormDataEntryValue])[];
}

export type HttpOutcome =
  | { readonly response: HttpResponse }
  | { readonly failure: { readonly code: HttpError['code']; readonly message: string } };

function formOf(entries: NonNullable<HttpWorkerRequest['form']>): FormData {
  const form = new FormData();
  for (const [name, value] of entries) {
    if (typeof value === 'string') form.append(name, value);
    else form.append(name, value, value.name);
  }
  return form;
}

addEventListener('message', async ({ data, ports: [port] }: MessageEvent<HttpWorkerRequest>) => {
  if (!port) return;
  const end = new AbortController();
  port.onmessage = () => end.abort();
  const form = data.form && { data: formOf(data.form) };
  try {
    const response = await transfer({ ...data.request, ...form, signal: end.signal });
    const isRepeated = data.request.method === 'POST' && mayBeRepeated(addressOf(data.request));
    const outcome: HttpOutcome = { response: { ...response, ...(isRepeated && { mayBeRepeated: true }) } };
    port.postMessage(outcome, response.data instanceof ArrayBuffer ? [response.data] : []);
  } catch (error) {
    const { code, message } = error instanceof HttpError ? error : new HttpError('no-answer', String(error));
    const outcome: HttpOutcome = { failure: { code, message } };
    port.postMessage(outcome);
  }
});
