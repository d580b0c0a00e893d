export { corvaneRestQueryHandler, type NormalizedQuery, type QueryHandler } from '../cache/queryHandlers.ts';
