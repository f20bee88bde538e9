import { Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

export const LEADS_BACK = 'back';

/** Marks the navigations by which the app leads back, for the browser's history. */
@Injectable()
export class BackNavigation extends NavController {
  override navigateBack(...[url, options]: Parameters<NavController['navigateBack']>): Promise<boolean> {
    return super.navigateBack(url, { ...options, info: LEADS_BACK });
  }
}
