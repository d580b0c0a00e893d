import { type ChallengeHandler, IdentityError } from './index.ts';

/** Asks the user. Rejects with "cancelled" if they cancel. */
export function askUser<Challenge, Answer>(
  ask: (challenge: Challenge, handler: ChallengeHandler<Answer>) => void,
  challenge: Challenge,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    ask(challenge, {
      submit: resolve,
      cancel: () => reject(new IdentityError('cancelled', 'The user canceled the sign-in')),
    });
  });
}
