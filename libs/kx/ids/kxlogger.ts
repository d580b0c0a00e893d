export { Logger, type LoggerOptions, type LogWriter } from '../kernel/logger.ts';
