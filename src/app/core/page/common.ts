/**
 * What nearly every page needs and hardly weighs anything. It comes with the start: as files of their own, each would
 * cost those who are signed in a request before their first page.
 */
import '@core/data/cached-list';
import '@core/data/choices';
import '@core/data/one-record';
import '@core/data/searched';
import '@core/data/write.service';
import '@core/device/open-external';
import '@core/page/base-page';
import '@core/page/on-return';
import '@core/people/client-list.state';
import '@core/people/new-client';
import '@core/people/trainer.service';
import '@core/pipes/price.pipe';
import '@core/session/per-user-store';
