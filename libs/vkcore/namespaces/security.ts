export { keepStoredIdentities } from '../definition/user/identity.ts';
export { KeychainManager } from '../device/keychainManager.ts';
export { AuthenticationManager } from '../security/authenticationManager.ts';
