export { kxWithServices as default } from '../kernel/services.ts';
