/**
 * Small modules that nearly every page needs. They are loaded together when the app starts, as separate files
 * would delay the first page by one request each.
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
