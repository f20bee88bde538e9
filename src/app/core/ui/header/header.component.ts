import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { onReturn } from '@core/page/on-return';
import { BusinessService } from '@core/people/business.service';
import { isExpriedTime, now } from '@core/records/clock';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '../avatar/avatar-random.component';
import { chatbubbleOutline } from '../first-icons';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { messagingState } from './messaging.state';

addIcons({ chatbubbleOutline });

/** Prevents loading the number twice, as a page and its header both request it when the page opens. */
const loading = new WeakSet<object>();

/**
 * The header of the pages in the tab bar: the title, a link to the messages, and the user's picture, which leads to the
 * settings. All other pages use `app-page-header`.
 */
@Component({
  selector: 'app-header-component',
  imports: [AvatarRandomComponent, IonIcon, PageHeaderComponent, RouterLink],
  template: `
    <app-page-header [title]="title()" [isTab]="true">
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      @let user = state.globalState.user();
      @let count = unreadCount();
      @let unread = count > 99 ? '99+' : count;
      @if (hasMessages()) {
        <a
          slot="end"
          class="bar-button messages"
          routerLink="/messaging"
          [attr.aria-label]="unread ? 'Messages, ' + unread + ' unread' : 'Messages'"
        >
          <ion-icon name="chatbubble-outline" />
          @if (unread) {
            <span class="count figure" aria-hidden="true">{{ unread }}</span>
          }
        </a>
      }
      <a slot="end" class="avatar" routerLink="/setting-menu" aria-label="Settings">
        <app-avatar-random-component
          [src]="user.photo"
          [first]="user.first"
          [last]="user.last"
          [color]="user.avatar_color"
          [size]="32"
        />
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
      margin-right: 12px;
      padding: 6px 0 6px 8px;
    }

    .messages {
      margin-right: -4px;
    }
  `,
})
export class HeaderComponent {
  protected readonly state = inject(StateService);
  readonly #users = inject(UserService);
  readonly title = input('');
  readonly #business = inject(BusinessService);
  /** Reads the user, so that it updates when they switch to another account while the page stays open. */
  protected readonly hasMessages = computed(() => {
    this.state.globalState.user();
    return this.#business.trainerAllowed(TrainerConstants.MESSAGING_PERMISSION);
  });
  protected readonly unreadCount = computed(() => this.state.of(messagingState).unread());

  constructor() {
    void this.checkUnreadExpired();
    onReturn(() => navigator.onLine && void this.checkUnreadExpired());
  }

  /** Loads the number of unread messages if it is older than five minutes. */
  async checkUnreadExpired(): Promise<void> {
    const messages = this.state.of(messagingState);
    const { unread, lastestUpdateUnread, timeUnreadRefresh } = messages;
    if (loading.has(messages) || !isExpriedTime(lastestUpdateUnread(), timeUnreadRefresh())) return;
    loading.add(messages);
    const mark = lastestUpdateUnread();
    try {
      unread.set(await lastValueFrom(this.#users.getUnreadMessage()));
      // If a message was read in the meantime, the number may still include it, so the next visit loads it again.
      if (lastestUpdateUnread() === mark) lastestUpdateUnread.set(now());
    } catch {
      // The next visit tries again.
    } finally {
      loading.delete(messages);
    }
  }
}
