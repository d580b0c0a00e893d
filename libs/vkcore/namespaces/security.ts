export { KeychainManager } from '../device/keychainManager.ts';
