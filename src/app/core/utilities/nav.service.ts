export { NavController as NavService } from '@ionic/angular/nav-controller';
