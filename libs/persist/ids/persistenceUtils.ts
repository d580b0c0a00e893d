export { buildEndpointKey, isCachedResponse, isReplayRequest, markReplayRequest } from '../http/marks.ts';
export { parseMultipartFormData } from '../http/multipart.ts';
export {
  _cloneResponse,
  headersToJSON,
  requestFromJSON,
  requestToJSON,
  responseFromJSON,
  responseToJSON,
  setResponsePayload,
} from '../http/records.ts';
export { selectorToOperationTree } from '../http/selectorTree.ts';
export { _derivePayloadType } from '../manager/requestObject.ts';
export { _mapData, _unmapData } from '../shredding/shredder.ts';
