/*
 * Picks the sign-in flow that matches the `type` of the given properties and hands it just the
 * services it uses: the local flow gets no `http`, the federated one no `keychain`. Each call
 * builds a new flow object around the same services.
 */
import type { Http } from './http.ts';
import { BasicFlow } from './identity.basic.ts';
import { FederatedFlow } from './identity.federated.ts';
import { type BiometricSensor, LocalFlow } from './identity.local.ts';
import { OAuthFlow } from './identity.oauth.ts';
import type { SignInPages } from './identity.pages.ts';
import type {
  BasicAuthProperties,
  FederatedAuthProperties,
  IdentityFlow,
  LocalAuthProperties,
  LocalIdentityFlow,
  OAuthProperties,
} from './identity.ts';
import type { Keychain } from './keychain.ts';

/** What signing in needs of a phone. */
export interface IdentityMeans {
  readonly http: Http;
  readonly keychain: Keychain;
  readonly pages: SignInPages;
  readonly sensor: BiometricSensor;
}

export type AnyAuthProperties = BasicAuthProperties | FederatedAuthProperties | OAuthProperties | LocalAuthProperties;

/**
 * Overloads are tried in order, so this narrower one must come first: local properties fit the
 * next one too, which promises only an `IdentityFlow`.
 */
export function createFlow(properties: LocalAuthProperties, means: IdentityMeans): LocalIdentityFlow;
export function createFlow(properties: AnyAuthProperties, means: IdentityMeans): IdentityFlow;
export function createFlow(
  properties: AnyAuthProperties,
  { http, keychain, pages, sensor }: IdentityMeans,
): IdentityFlow {
  switch (properties.type) {
    case 'basic':
      return new BasicFlow(properties, http, keychain);
    case 'federated':
      return new FederatedFlow(properties, http, pages);
    case 'oauth':
      return new OAuthFlow(properties, http, keychain, pages);
    case 'local':
      return new LocalFlow(properties, keychain, sensor);
  }
}
