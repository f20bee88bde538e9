import { Injectable } from '@angular/core';
import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { Observable } from 'rxjs';
import { environment } from '@environment';

export type PushEvent =
  | { readonly kind: 'registration'; readonly id: string }
  | { readonly kind: 'failure'; readonly error: unknown }
  | { readonly kind: 'notification'; readonly data: Readonly<Record<string, unknown>> };

interface TopicPlugin {
  subscribeToTopic(options: { topic: string }): Promise<void>;
}

const Topics = registerPlugin<TopicPlugin>('FirebaseMessaging');

/**
 * Push notifications in the phone app. They need an account with the push provider: without its configuration
 * file, registering would crash the app on Android.
 */
@Injectable({ providedIn: 'root' })
export class PushPlugin {
  isAvailable(): boolean {
    const hasAccount = Number(environment.PUSH_SENDER_ID) > 0;
    return hasAccount && Capacitor.isNativePlatform() && Capacitor.isPluginAvailable('PushNotifications');
  }

  /** Registrations, errors and tapped notifications. */
  events(): Observable<PushEvent> {
    return new Observable((events) => {
      const handles: Promise<PluginListenerHandle>[] = [];
      import('@capacitor/push-notifications')
        .then(({ PushNotifications }) => {
          if (events.closed) return;
          handles.push(
            PushNotifications.addListener('registration', ({ value }) => {
              events.next({ kind: 'registration', id: value });
              // Clears the number on the app icon. iOS only allows this after registration.
              if (Capacitor.getPlatform() === 'ios') void PushNotifications.removeAllDeliveredNotifications();
            }),
            PushNotifications.addListener('registrationError', ({ error }) =>
              events.next({ kind: 'failure', error }),
            ),
            PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
              events.next({ kind: 'notification', data: notification.data ?? {} }),
            ),
          );
        })
        .catch((error: unknown) => events.next({ kind: 'failure', error }));
      return () => handles.forEach((handle) => void handle.then((listener) => listener.remove()));
    });
  }

  /** Asks for permission if needed, and returns whether it was granted. */
  async askPermission(): Promise<boolean> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    return (await PushNotifications.requestPermissions()).receive === 'granted';
  }

  /** Registers the phone. The result arrives as an event. */
  async register(): Promise<void> {
    const { PushNotifications } = await import('@capacitor/push-notifications');
    await PushNotifications.register();
  }

  /** Topics need a separate messaging plugin, which some builds don't include. */
  async subscribe(topic: string): Promise<void> {
    if (Capacitor.isPluginAvailable('FirebaseMessaging')) await Topics.subscribeToTopic({ topic });
  }
}
