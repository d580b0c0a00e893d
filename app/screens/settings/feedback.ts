import { observable } from 'kxs/kxobservable';
import { services } from 'vkcore';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

export const ratingAddress = (address: string, rating: number, comments: string): string =>
  `mailto:${address}?subject=DU Ravide app feedback&body=${encodeURIComponent(`Rating: ${rating} \n`)}${encodeURIComponent(`Comments: ${comments}`)}`;

/** Lets users send a rating to the app's developers. */
export class Feedback {
  /** Empty if the company doesn't want ratings. */
  readonly address = observable('');
  readonly rating = observable(0);
  readonly stars = [1, 2, 3, 4, 5];
  #comments = '';

  async read(): Promise<void> {
    const settings = await services.AppSettingsProvider.getInstance().getAppSettings();
    this.address.value = settings?.feedbackURL ?? '';
  }

  readonly rate = (_event: Event, { data }: { readonly data: number }): void => {
    logGesture(Constants.SET_RANKING);
    this.rating.value = data;
  };

  readonly focusComments = (): void => logGesture(Constants.SETTINGS_COMMENTS_FOCUS);

  readonly leaveComments = (): void => logGesture(Constants.SETTINGS_COMMENTS_BLUR);

  /** Called on each keystroke, because a tap on the button may not move the focus out of the field. */
  readonly keepComments = ({ currentTarget }: Event): void => {
    if (currentTarget instanceof HTMLTextAreaElement) this.#comments = currentTarget.value;
  };

  submit(): void {
    logGesture(Constants.SUBMIT_RANKING, undefined, { VALUE: this.rating.value });
    location.assign(ratingAddress(this.address.value, this.rating.value, this.#comments));
  }
}
