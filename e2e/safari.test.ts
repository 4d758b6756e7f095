import { tour } from "./support/tour";
import { launchWebkit } from "./support/webkit";

tour(launchWebkit);
