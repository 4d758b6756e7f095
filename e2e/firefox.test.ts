import { launchFirefox } from "./support/firefox";
import { tour } from "./support/tour";

tour(launchFirefox);
