import { Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { SessionStart } from './session-start';
import { UserModel } from './user.model';

/** The signed-in user: brand, login and logout, the start of a session, and the user's own account. */
@Injectable({ providedIn: 'root' })
export class UserService extends SessionStart {
  getUnreadMessage(): Observable<number> {
    return this.hapiGet(UserModel.GET_UNREAD_MESSAGING_REQUEST).pipe(
      map((reply) => Number(this.stripData(reply, reply.message, 0)) || 0),
    );
  }
}
