/** Milliseconds. Browsers send other requests at once, and no server processes one in less time. */
const minimumDelay = 20;

/** Browsers stop recording at 250. */
const maxRecordedRequests = 200;

/**
 * Whether the browser may have sent a request twice. If a connection breaks before an answer arrives, browsers repeat
 * the request by themselves, even a POST that the server has already processed. They only reveal that the request was
 * sent late, which is also true if it had to wait for a free connection. Must be called as soon as the answer has
 * arrived.
 */
export function mayBeRepeated(url: string): boolean {
  const request = performance.getEntriesByName(url, 'resource').at(-1);
  if (performance.getEntriesByType('resource').length > maxRecordedRequests) performance.clearResourceTimings();
  if (!(request instanceof PerformanceResourceTiming)) return false;
  const { fetchStart, domainLookupStart, connectStart, connectEnd, requestStart } = request;
  const isNewConnection = connectEnd > connectStart;
  return (isNewConnection ? domainLookupStart : requestStart) - fetchStart > minimumDelay;
}
