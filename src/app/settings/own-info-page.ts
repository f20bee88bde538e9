import { Directive, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { nonEmptyRecord } from '@core/data/read-reply';
import { RecordPage } from '@core/page/record-page';
import { PersonalInfoModel } from '@core/session/personal-info.model';
import { UserService } from '@core/session/user.service';

/** Base of the two pages where clients edit their own details. Each edits a part of the same record. */
@Directive()
export abstract class OwnInfoPage extends RecordPage<PersonalInfoModel> {
  protected readonly users = inject(UserService);

  protected async read(): Promise<PersonalInfoModel> {
    const reply = await lastValueFrom(this.users.hapiGet(PersonalInfoModel.GET_ENDPOINT));
    return new PersonalInfoModel(nonEmptyRecord(reply));
  }

  protected write(typed: PersonalInfoModel): Promise<unknown> {
    return this.storeChanges(typed, {
      send: (info) => this.users.updateMyPersonalInfo(info),
      names: { phone1: 'Mobile', phone2: 'Other number' },
      ok: 'Personal info saved',
    });
  }
}
