import { tour } from "./support/tour";
import { launchWebkit } from "./support/webkit";

tour(launchWebkit, false); // its driver has not been seen to come along
