export { logger, type PersistLogger } from '../../logger.ts';
