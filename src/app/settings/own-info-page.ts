import { Directive, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { overCurrent } from '@core/data/over-current';
import { RecordPage } from '@core/page/record-page';
import { keepTyped } from '@core/records/keep-typed';
import { PersonalInfoModel } from '@core/session/personal-info.model';
import { UserService } from '@core/session/user.service';

/** Base of the two pages on which clients keep what the business knows of them. Each changes its part of one record. */
@Directive()
export abstract class OwnInfoPage extends RecordPage<PersonalInfoModel> {
  readonly #users = inject(UserService);

  protected read(): Promise<PersonalInfoModel> {
    return lastValueFrom(this.#users.getMyPersonalInfo());
  }

  protected write(typed: PersonalInfoModel): Promise<unknown> {
    const shown = this.stored() ?? typed;
    return this.store({
      send: () =>
        overCurrent<object>(
          this.#users.hapiGet(PersonalInfoModel.GET_ENDPOINT),
          (record) => Object.keys(record).length > 0,
          (record) =>
            this.#users.updateMyPersonalInfo(keepTyped(new PersonalInfoModel(record), shown, typed)),
        ),
      ok: 'Personal info saved',
    });
  }
}
