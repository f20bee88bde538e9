import { Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

export const LEADS_BACK = 'back';

/** Marks the app's own back navigation, so that `PageHistory` can go back in the browser's history too. */
@Injectable()
export class BackNavigation extends NavController {
  override navigateBack(...[url, options]: Parameters<NavController['navigateBack']>): Promise<boolean> {
    return super.navigateBack(url, { ...options, info: LEADS_BACK });
  }
}
