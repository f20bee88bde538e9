import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { lastValueFrom } from 'rxjs';
import { isExpriedTime, now } from '@core/records/clock';
import { UserService } from '@core/session/user.service';
import type { MessagingState } from '@core/state/messaging.state';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '../avatar/avatar-random.component';
import { PageHeaderComponent } from '../page-header/page-header.component';

/** Whose number is on its way: a page and its header ask at the same moment as the page opens. */
const asking = new WeakSet<MessagingState>();

/** The header of a tab's page: its title, and the signed-in user's picture, which leads to the settings. */
@Component({
  selector: 'app-header-component',
  imports: [AvatarRandomComponent, PageHeaderComponent, RouterLink],
  template: `
    <app-page-header [title]="title()" [isTab]="true">
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      @let user = state.globalState.user();
      @let messages = state.messagingState.unread();
      @let unread = messages > 99 ? '99+' : messages;
      <a
        slot="end"
        class="avatar"
        routerLink="/setting-menu"
        [attr.aria-label]="unread ? 'Settings, ' + unread + ' unread messages' : 'Settings'"
      >
        <app-avatar-random-component [src]="user.photo" [first]="user.first" [last]="user.last" [size]="32" />
        @if (unread) {
          <span class="unread figure" aria-hidden="true">{{ unread }}</span>
        }
      </a>
      <ng-content select="[slot=below]" ngProjectAs="[slot=below]" />
    </app-page-header>
  `,
  styles: `
    :host {
      display: block;
      flex: none;
    }

    .avatar {
      position: relative;
      padding: 6px 0 6px 12px;
    }

    .unread {
      position: absolute;
      top: 2px;
      right: -6px;
      min-width: 18px;
      box-sizing: border-box;
      padding: 0 4px;
      border-radius: 9px;
      background: #fff;
      color: var(--brand-fill);
      font-size: 12px;
      line-height: 18px;
      text-align: center;
    }
  `,
})
export class HeaderComponent {
  protected readonly state = inject(StateService);
  readonly #users = inject(UserService);
  readonly title = input('');

  constructor() {
    void this.checkUnreadExpired();
  }

  /** Asks for the number of unread messages when the last answer is older than five minutes. */
  async checkUnreadExpired(): Promise<void> {
    const { messagingState } = this.state;
    const { unread, lastestUpdateUnread, timeUnreadRefresh } = messagingState;
    if (asking.has(messagingState) || !isExpriedTime(lastestUpdateUnread(), timeUnreadRefresh())) return;
    asking.add(messagingState);
    try {
      unread.set(await lastValueFrom(this.#users.getUnreadMessage()));
      lastestUpdateUnread.set(now());
    } catch {
      // The next visit asks again.
    } finally {
      asking.delete(messagingState);
    }
  }
}
