import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { lastValueFrom } from 'rxjs';
import { isExpriedTime, now } from '@core/records/clock';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '../avatar/avatar-random.component';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { messagingState } from './messaging.state';

/** Whose number is on its way: a page and its header ask at the same moment as the page opens. */
const asking = new WeakSet<object>();

/** The header of a tab's page: its title, and the signed-in user's picture, which leads to the settings. */
@Component({
  selector: 'app-header-component',
  imports: [AvatarRandomComponent, PageHeaderComponent, RouterLink],
  template: `
    <app-page-header [title]="title()" [isTab]="true">
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      @let user = state.globalState.user();
      @let messages = unreadCount();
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
  protected readonly unreadCount = computed(() => this.state.of(messagingState).unread());

  constructor() {
    void this.checkUnreadExpired();
  }

  /** Asks for the number of unread messages when the last answer is older than five minutes. */
  async checkUnreadExpired(): Promise<void> {
    const messages = this.state.of(messagingState);
    const { unread, lastestUpdateUnread, timeUnreadRefresh } = messages;
    if (asking.has(messages) || !isExpriedTime(lastestUpdateUnread(), timeUnreadRefresh())) return;
    asking.add(messages);
    try {
      unread.set(await lastValueFrom(this.#users.getUnreadMessage()));
      lastestUpdateUnread.set(now());
    } catch {
      // The next visit asks again.
    } finally {
      asking.delete(messages);
    }
  }
}
